export { PluginsRoute as default } from "#/components/features/extensions/plugins/plugins-route.tsx";
