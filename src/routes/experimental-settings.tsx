export { ExperimentalSettingsPage as default } from "#/components/features/settings/sections/experimental-settings-page.tsx";
