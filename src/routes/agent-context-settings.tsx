export { AgentContextSettingsPage as default } from "#/components/features/settings/sections/agent-context-settings-page.tsx";
