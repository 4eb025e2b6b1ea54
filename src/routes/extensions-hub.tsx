export { ExtensionsHub as default } from "#/components/features/extensions/extensions-hub.tsx";
