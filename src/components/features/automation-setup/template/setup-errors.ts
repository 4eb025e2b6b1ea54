import type { TFunction } from "i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import type { SetupFieldError } from "#/manifests/setup-form.ts";
import { isRecord } from "#/utils/data/is-record.ts";

export type SetupErrors = {
  /** By the field; one each. */
  fieldErrors: Readonly<Record<string, string>>;
  /** Those that belong to no field. */
  formErrors: readonly string[];
};

export const NO_SETUP_ERRORS: SetupErrors = { fieldErrors: {}, formErrors: [] };

export const hasSetupErrors = ({ fieldErrors, formErrors }: SetupErrors): boolean =>
  Object.keys(fieldErrors).length + formErrors.length > 0;

/** The path of a part of the request, such as "repos[0].url"; empty for the whole. */
export type ServiceError = { path: string; message: string };

/** Leaves out what the request doesn't have: some frameworks name the kind of a trigger, too. */
function locToDraftPath(loc: unknown, draft: unknown): string {
  const steps: unknown[] = Array.isArray(loc) ? loc : [];
  let path = "";
  let place = draft;
  for (const step of steps[0] === "body" ? steps.slice(1) : steps) {
    if (typeof step === "string" && isRecord(place) && Object.hasOwn(place, step)) {
      path += path ? `.${step}` : step;
      place = place[step];
    } else if (typeof step === "number" && Array.isArray(place) && path) {
      path += `[${step}]`;
      place = (place as unknown[])[step];
    }
  }
  return path;
}

/** What a backend says is wrong with a request. */
export function readServiceErrors(body: unknown, draft: unknown): ServiceError[] {
  if (!isRecord(body)) return [];
  const { errors, detail } = body;
  if (Array.isArray(errors)) {
    return errors
      .filter(isRecord)
      .flatMap(({ field, message }) =>
        typeof message === "string"
          ? [{ path: typeof field === "string" ? field : "", message }]
          : [],
      );
  }
  if (typeof detail === "string") return [{ path: "", message: detail }];
  if (!Array.isArray(detail)) return [];
  return detail
    .filter(isRecord)
    .flatMap(({ loc, msg }) =>
      typeof msg === "string" ? [{ path: locToDraftPath(loc, draft), message: msg }] : [],
    );
}

/** Points each error at the fields from which the part of the request came. */
export function toSetupErrors(
  errors: readonly ServiceError[],
  fieldsByPath: ReadonlyMap<string, readonly string[]>,
): SetupErrors {
  const fieldErrors: Record<string, string> = {};
  const formErrors: string[] = [];
  for (const { path, message } of errors) {
    // One field may hold a whole list.
    const names = fieldsByPath.get(path) ?? fieldsByPath.get(path.replace(/\[\d+\]/g, "[0]"));
    if (names) for (const name of names) fieldErrors[name] ??= message;
    else formErrors.push(message);
  }
  return { fieldErrors, formErrors };
}

export function describeFieldError(error: SetupFieldError, t: TFunction): string {
  switch (error.code) {
    case "required":
      return t(I18nKey.SETUP$VALIDATION_REQUIRED);
    case "minLength":
      return t(I18nKey.SETUP$VALIDATION_MIN_LENGTH, { length: error.length });
    case "maxLength":
      return t(I18nKey.SETUP$VALIDATION_MAX_LENGTH, { length: error.length });
    case "min":
      return `Must be at least ${error.value}.`;
    case "max":
      return `Must be at most ${error.value}.`;
    case "invalidOption":
      return t(I18nKey.SETUP$VALIDATION_INVALID_OPTION);
    case "unsafeExpressionLiteral":
      return t(I18nKey.SETUP$VALIDATION_UNSAFE_VALUE);
  }
}
