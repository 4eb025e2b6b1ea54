/*
 * Answers account, feedback and telemetry requests with fixed data through msw handlers, which
 * keep no state from one request to the next.
 */
import { delay, http, HttpResponse } from "msw";
import { DEFAULT_POSTHOG_HOST } from "#/services/telemetry/telemetry-settings.ts";
import defaults from "../../config/defaults.json" with { type: "json" };

export const accountHandlers = [
  http.get("*/api/user/info", () =>
    HttpResponse.json({
      id: "1",
      login: "sample-user",
      avatar_url: "https://example.com/avatar.png",
      company: "Sample Company",
      email: "sample-user@example.com",
      name: "Sample User",
    }),
  ),
  http.post("*/api/authenticate", () => HttpResponse.json({ message: "Authenticated" })),
  http.post("*/api/logout", () => HttpResponse.json(null)),
  http.post("*/api/submit-feedback", async () => {
    // Holds the answer back for 1.2 seconds, long enough for a pending state to be seen in the
    // interface.
    await delay(1200);
    const body = { message: "Success", link: "example.com/feedback/1", password: "abc123" };
    return HttpResponse.json({ statusCode: 200, body });
  }),
  // Telemetry ends here.
  ...[`${defaults.telemetry.posthogHost}/e`, `${DEFAULT_POSTHOG_HOST}/*`].map((address) =>
    http.post(address, () => HttpResponse.json(null)),
  ),
];
