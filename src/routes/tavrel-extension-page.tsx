export { ExtensionPage as default } from "#/components/features/extensions/apps/extension-page.tsx";
