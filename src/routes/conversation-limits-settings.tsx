export { ConversationLimitsSettingsPage as default } from "#/components/features/settings/sections/conversation-limits-settings-page.tsx";
