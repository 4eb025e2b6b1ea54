export const REQUEST_SECRET_TOOL_NAME = "request_secret";

/** Begins the message that tells the agent how the user answered. The chat hides it. */
export const SECRET_REQUEST_RESULT_PREFIX = "[secret-request] ";
