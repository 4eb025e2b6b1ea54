export { default as INTEGRATION_CATALOG } from "./integrations.json" with { type: "json" };
