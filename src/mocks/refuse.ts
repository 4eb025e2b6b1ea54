import { HttpResponse } from "msw";

/** How an agent server says no. */
export const refuse = (status: number, detail: string) => HttpResponse.json({ detail }, { status });
