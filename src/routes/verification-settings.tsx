export { VerificationSettingsScreen as default } from "#/components/features/settings/sections/verification-settings-screen.tsx";
