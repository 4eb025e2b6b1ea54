export { AppsRoute as default } from "#/components/features/extensions/apps/apps-route.tsx";
