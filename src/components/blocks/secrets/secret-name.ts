/**
 * Allows a letter, then up to 63 letters, digits or underscores.
 */
export const SECRET_NAME_PATTERN = "^[a-zA-Z][a-zA-Z0-9_]{0,63}$";

export const isValidSecretName = (name: string) => new RegExp(SECRET_NAME_PATTERN).test(name);
