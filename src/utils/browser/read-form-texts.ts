/** What stands in the fields of a form, by their names, as it was typed. */
export const readFormTexts = (form: HTMLFormElement): Record<string, string> =>
  Object.fromEntries(
    [...new FormData(form)].filter(
      (entry): entry is [string, string] => !(entry[1] instanceof File),
    ),
  );
