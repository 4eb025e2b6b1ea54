const LABELS = { stdio: "STDIO", shttp: "HTTP", sse: "SSE" };

/** The kind of an MCP server, as the cards name it. */
export const getMcpTransportLabel = (type: keyof typeof LABELS): string => LABELS[type];
