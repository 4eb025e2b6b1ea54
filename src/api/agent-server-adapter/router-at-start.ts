const INSTRUCTION = `\
<ROUTE_AT_CONVERSATION_START>
Before you answer the first user message of this conversation,
call the tool \`route_task_to_model\` with that message,
so that the active Model Router selects the model for it.
After the router has switched the model,
carry on with the user's request on the switched model.
Do this for the very first user message only:
route no later message this way.
</ROUTE_AT_CONVERSATION_START>`;

/** Without an active router the agent has no such tool, and nothing is said. */
export function buildRouterAtStartSystemSuffix(
  runAtStart: boolean,
  hasActiveRouter: boolean,
): string | undefined {
  return runAtStart && hasActiveRouter ? INSTRUCTION : undefined;
}
