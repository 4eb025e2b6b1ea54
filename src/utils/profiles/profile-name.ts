const MAX_LENGTH = 64;

/** The rule for the names of LLM, agent and meta profiles. An empty name breaks it only if required. */
export function isValidProfileName(name: string, { isRequired = false } = {}): boolean {
  return name === "" ? !isRequired : /^[A-Za-z0-9][A-Za-z0-9._-]{0,63}$/.test(name);
}

/** A valid name for a profile that runs the model. */
export function deriveProfileNameFromModel(model: string): string {
  const name = (model.split("/").at(-1) || model)
    .replace(/[^A-Za-z0-9._-]/g, "-")
    .replace(/-+/g, "-")
    .replace(/^-|-$/g, "");
  const prefixed = /^[._]/.test(name) ? `profile-${name}` : name;
  return prefixed.slice(0, MAX_LENGTH).replace(/-$/, "") || "default-profile";
}
