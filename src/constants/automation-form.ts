/** The tool with which the agent fills the form that sets up an automation. */
export const AUTOMATION_FORM_UPDATE_TOOL_NAME = "automation_form_update";

export const EMPTY_AUTOMATION_FORM_SESSION = { prompt: "", kind: "prompt" } as const;
