/** A model of the product's own provider. Its key comes from the cloud, not from the user. */
export function isVelquinProviderModel(model: unknown): boolean {
  return typeof model === "string" && model.trim().startsWith("velquin/");
}
