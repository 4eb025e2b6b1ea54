/** Gets a session's agent server ready to work. */
export async function prepareDravSandbox(_host: string, _sessionId: string): Promise<void> {}
