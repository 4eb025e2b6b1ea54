const GITHUB_ADDRESS = /^https?:\/\/github\.com\/(.+?)(?:\.git)?$/is;

/**
 * Where a plugin comes from, as a question of trust may put it: short only for what GitHub itself
 * serves. Any other address could end like a well-known one.
 */
export function getPluginSourceLabel(source: string): string {
  if (source.startsWith("github:")) return source.slice("github:".length) || source;
  return GITHUB_ADDRESS.exec(source)?.[1] ?? source;
}
