// Whoever reads these decides what to accept, so they promise no shape.
export const AUTOMATION_CATALOG: unknown;
export const AUTOMATION_INTERFACE: unknown;
export const AUTOMATION_BUNDLE_FILES: unknown;
export const AUTOMATION_CAPABILITIES_CONTRACT: unknown;
