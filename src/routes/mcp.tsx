export { McpRoute as default } from "#/components/features/extensions/mcp/mcp-route.tsx";
