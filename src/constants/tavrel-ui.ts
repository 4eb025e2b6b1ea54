export const TAVREL_UI_CLIENT_TOOL_NAME = "tavrel_ui_control";
/** Of conversations from before the page brought its own tools. */
export const LEGACY_TAVREL_UI_TOOL_NAME = "tavrel_ui";
