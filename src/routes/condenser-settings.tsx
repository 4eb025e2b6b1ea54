export { CondenserSettingsPage as default } from "#/components/features/settings/sections/condenser-settings-page.tsx";
