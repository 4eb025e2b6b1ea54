export function NewProjectModalHost() {
  return null;
}
