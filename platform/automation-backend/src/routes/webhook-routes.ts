/*
 * Keeps the sources from which events come: lists them, sets them up, changes and removes them. A
 * body is checked by its schema before the store is touched, and the secret is sealed before it is
 * saved. Every webhook in an answer goes through one function, which adds its address and leaves
 * the sealed secret out. The address is derived from the source, which has to be free when it is
 * set up and can't be changed afterwards.
 */
import { randomBytes, randomUUID } from "node:crypto";
import { z } from "zod";
import type { DescribedRoute } from "../../../server-kit/src/http/describe-api.ts";
import { ApiError, type ApiRequest } from "../../../server-kit/src/http/route.ts";
import { API_PREFIX, pageOf, type Context } from "../context.ts";
import { checkFilter } from "../events/check-filter.ts";
import { SIGNATURE_SCHEMES } from "../events/check-signature.ts";
import { messageOf } from "../message-of.ts";
import { readChecked } from "../read-checked.ts";
import type { Webhook } from "../store/keep-webhooks.ts";

/** Refuses one that would give no event a key, so that the source never started anything. */
const Expression = z
  .string()
  .trim()
  .min(1)
  .max(500)
  .superRefine((expression, context) => {
    // `checkFilter` reports by throwing. Caught here, its message becomes a problem of this one
    // field, listed with those of the others.
    try {
      checkFilter(expression);
    } catch (error) {
      const message = `The expression can't be read: ${messageOf(error)}`;
      context.addIssue({ code: "custom", message });
    }
  })
  .describe(
    'JMESPath that finds the key of an event in it. GitHub\'s have their usual ones, such as "pull_request.opened", when it finds none.',
  );

/** From other characters no key could be read, and anyone could sign with an empty one. */
const BASE64_SECRET = /^(whsec_)?[\w+/-]{8,}=*$/;

/**
 * As a source "ci" and "my-ci" pass, while "-ci", "ci-" and "CI" don't. The last check compares
 * two fields and so has to stand on the object: the form of the secret matters only under
 * `standard_webhooks`, and a missing secret passes, since the route makes one.
 */
const NewWebhook = z
  .object({
    name: z.string().trim().min(1).max(500),
    source: z
      .string()
      .max(50)
      .regex(
        /^[a-z\d]([a-z\d-]*[a-z\d])?$/,
        "A source is named with lower-case letters, digits and hyphens, and begins and ends with no hyphen.",
      ),
    event_key_expr: Expression.default("type"),
    signature_header: z
      .string()
      .trim()
      .min(1)
      .max(100)
      .regex(/^[\w-]*$/, "A header is named with letters, digits and hyphens.")
      .default("X-Signature-256"),
    signature_scheme: z.enum(SIGNATURE_SCHEMES).default("hmac_sha256_hex"),
    webhook_secret: z.string().min(8).max(255).optional(),
  })
  .refine(
    ({ signature_scheme, webhook_secret }) =>
      signature_scheme !== "standard_webhooks" ||
      webhook_secret === undefined ||
      BASE64_SECRET.test(webhook_secret),
    {
      path: ["webhook_secret"],
      error: 'The secret of Standard Webhooks is in Base64, and often begins with "whsec_".',
    },
  );
/**
 * Source, scheme and secret are not among the fields, so they stay as they were set up. `unwrap`
 * takes the defaults off: with them, a change of the name alone would also set the expression back
 * to "type" and the header to "X-Signature-256".
 */
const WebhookChange = z
  .object({
    name: NewWebhook.shape.name,
    event_key_expr: NewWebhook.shape.event_key_expr.unwrap(),
    signature_header: NewWebhook.shape.signature_header.unwrap(),
    enabled: z.boolean(),
  })
  .partial();

const PATH = `${API_PREFIX}/v1/webhooks`;

export function webhookRoutes({ store, secrets, eventsUrl }: Context): DescribedRoute[] {
  // A key whose value is undefined is left out when the answer is written as JSON, which keeps the
  // sealed secret back. Any other field of a webhook is passed on, so a new one that must stay
  // hidden has to be blanked here too.
  const toAnswer = (webhook: Webhook) => ({
    ...webhook,
    sealedSecret: undefined,
    webhook_url: eventsUrl(webhook.source),
  });

  function find({ params }: ApiRequest): Webhook {
    const webhook = store.webhooks.find(params.id ?? "");
    if (!webhook) throw new ApiError(404, "Webhook not found");
    return webhook;
  }

  return [
    {
      method: "GET",
      path: PATH,
      summary: "The sources of events that were set up here.",
      handle(request) {
        const { webhooks, total } = store.webhooks.page(...pageOf(request));
        return { json: { webhooks: webhooks.map(toAnswer), total } };
      },
    },
    {
      method: "POST",
      path: PATH,
      summary:
        "Sets up a source of events, which then sends them to its `webhook_url`. Without a `webhook_secret` one is made, and shown in this answer alone.",
      accepts: NewWebhook,
      async handle(request) {
        // The secret is taken out of the rest, so that its plain text doesn't get into the stored
        // webhook with `...wanted`.
        const { webhook_secret: given, ...wanted } = await readChecked(request, NewWebhook);
        if (store.webhooks.findBySource(wanted.source)) {
          throw new ApiError(409, `There is an event source "${wanted.source}" already.`);
        }
        // 32 random bytes give 64 hex digits. They also match `BASE64_SECRET`, so a secret made
        // here has the form that each scheme asks for.
        const secret = given ?? randomBytes(32).toString("hex");
        const sealedSecret = secrets.seal(secret);
        const webhook = { id: randomUUID(), ...wanted, enabled: true, sealedSecret };
        store.webhooks.save(webhook);
        // With a given secret the spread is one of `false`, which adds nothing. A made one is
        // added in plain text, as only its sealed form is stored.
        return {
          status: 201,
          json: { ...toAnswer(webhook), ...(given === undefined && { webhook_secret: secret }) },
        };
      },
    },
    {
      method: "PATCH",
      path: `${PATH}/:id`,
      summary: "Changes a source of events.",
      accepts: WebhookChange,
      async handle(request) {
        const change = await readChecked(request, WebhookChange);
        // The webhook is read after the body has arrived, with no wait before the save, so a
        // change made in the meantime isn't overwritten. Fields that the request leaves out keep
        // their values.
        const webhook = { ...find(request), ...change };
        store.webhooks.save(webhook);
        return { json: toAnswer(webhook) };
      },
    },
    {
      method: "DELETE",
      path: `${PATH}/:id`,
      summary: "Removes a source of events. Its automations stay, and no longer fire.",
      // `find` turns an unknown id into a 404, so removing the same source a second time is
      // refused.
      handle(request) {
        store.webhooks.remove(find(request).id);
        return { status: 204 };
      },
    },
  ];
}
