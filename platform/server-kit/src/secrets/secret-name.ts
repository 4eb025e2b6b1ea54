/** It becomes an environment variable: a bad name would keep every command from starting. */
export const secretName = /^[a-zA-Z][a-zA-Z0-9_]{0,63}$/;
