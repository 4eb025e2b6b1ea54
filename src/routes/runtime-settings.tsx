export { RuntimeSettingsScreen as default } from "#/components/features/settings/sections/runtime-settings-screen.tsx";
