const TELLING_NAME = /key|token|secret|pass|auth(?!or(_|$))|cred|cookie|[_-]pat$/i;
const WITH_PASSWORD = /:\/\/[^/\s]*:[^/\s]+@/;
const LOOKS_RANDOM = /^([0-9a-f]{32,}|(?=.*\d)(?=.*[a-z])(?=.*[A-Z])[\w+=-]{20,})$/;
const SCHEME = /^(Bearer|Basic|Token) +/i;

export type NamedValue = [name: string, value: string];

/**
 * Among variables and headers are also folders and media types, and whoever hides those can't read the
 * conversation any more.
 */
export const pickCredentials = (given: NamedValue[]): string[] =>
  given
    .filter(
      ([name, value]) =>
        value && (TELLING_NAME.test(name) || WITH_PASSWORD.test(value) || LOOKS_RANDOM.test(value)),
    )
    .flatMap(([, value]) => withoutScheme(value));

/** What stands behind the name of the scheme counts by itself, too. */
export const withoutScheme = (value: string) => [value, value.replace(SCHEME, "")];
