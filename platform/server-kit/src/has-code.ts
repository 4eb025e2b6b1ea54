/** Tells an error of the system by its code, such as "ENOENT". */
export const hasCode = (error: unknown, code: string) =>
  error instanceof Error && "code" in error && error.code === code;
