import { SdkHttpError } from "@modelcontextprotocol/client";
import { z } from "zod";

export function describeError(error: unknown): string {
  if (!(error instanceof Error)) return String(error);
  if (error instanceof SdkHttpError) return `HTTP ${error.status}: ${error.message}`;
  if (error.name === "TimeoutError") return "It gave no answer in time.";
  if (error instanceof z.ZodError) return z.prettifyError(error);
  // The fetch facility hides the reason, such as a refused connection, in the cause.
  return error.cause instanceof Error
    ? `It can't be reached: ${error.cause.message}`
    : error.message;
}
