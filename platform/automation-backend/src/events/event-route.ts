import type { DescribedRoute } from "../../../server-kit/src/http/describe-api.ts";
import { ApiError, type ApiAnswer, type ApiRequest } from "../../../server-kit/src/http/route.ts";
import { isRecord } from "../../../server-kit/src/json/is-record.ts";
import { isTooDeep } from "../../../server-kit/src/json/is-too-deep.ts";
import { eventKeysOf } from "../begin-run.ts";
import { API_PREFIX, type Context } from "../context.ts";
import { matchesGlob } from "../matches-glob.js";
import type { Automation } from "../store/automation.ts";
import type { Webhook } from "../store/keep-webhooks.ts";
import { openArrivingEvents } from "./arriving-events.ts";
import { hasValidSignature } from "./check-signature.ts";

/** By these a sender names an event, also when it sends it once more for want of an answer. */
const DELIVERY_HEADERS = [
  "webhook-id",
  "x-github-delivery",
  "x-request-uuid",
  "x-atlassian-webhook-identifier",
  "idempotency-key",
];

/** Takes the events of foreign services. Only the signature tells who sent one. */
export function eventRoute(context: Context): DescribedRoute {
  const { store, filters, engine, clock, log } = context;
  const arriving = openArrivingEvents();

  async function findWaiting(webhook: Webhook, payload: string, usualKey: string) {
    const [key] = await filters.evaluate(payload, [webhook.event_key_expr]);
    const waiting = store.automations
      .waitingFor(webhook.source)
      .filter((automation) => isFor(automation, key?.text ?? usualKey));
    const findings = await filters.evaluate(payload, waiting.map(filterOf));
    return waiting.filter((_automation, index) => findings[index]?.holds);
  }

  /** Writes all runs of an event together with its id, so that none is lost or begins twice. */
  function begin(waiting: Automation[], source: string, deliveryId: string, eventText: string) {
    // One that has started nothing may be sent again, once its automation is as it should be.
    if (waiting.length === 0) return 0;
    const begun = store.atOnce(() => {
      if (deliveryId && !store.webhooks.noteDelivery(source, deliveryId)) return [];
      return waiting
        .filter(({ id }) => store.automations.find(id)?.enabled)
        .map(({ id }) => {
          store.automations.markTriggered(id);
          return store.runs.add({ automationId: id, details: { startedBy: "event" }, eventText });
        });
    });
    for (const { id } of begun) engine.start(id);
    return begun.length;
  }

  async function answer(
    webhook: Webhook,
    headers: ApiRequest["headers"],
    payload: string,
  ): Promise<ApiAnswer> {
    const event = readEvent(payload);
    // So the sender makes sure of the address before its first event.
    if (
      isRecord(event) &&
      event.type === "url_verification" &&
      webhook.signature_scheme === "slack_v0"
    ) {
      return { json: { challenge: event.challenge } };
    }
    const deliveryId = deliveryIdOf(webhook, headers, event);
    const waiting = await findWaiting(webhook, payload, keyOfGitHub(headers, event));
    const started = begin(waiting, webhook.source, deliveryId, payload);
    return { status: 202, json: { started } };
  }

  return {
    method: "POST",
    path: `${API_PREFIX}/v1/events/:source`,
    summary: "Takes a signed event, and runs the automations that wait for it.",
    openTo: "anyone",
    async handle({ params: { source = "" }, headers, body }) {
      const webhook = store.webhooks.findBySource(source);
      if (!webhook?.enabled) throw new ApiError(404, "Webhook not found");
      const bytes = await arriving.read(body);
      const secret = context.secrets.open(webhook.sealedSecret);
      if (secret === null) {
        log.error(`The secret of the event source "${source}" was sealed with another key.`);
      }
      const signature = {
        scheme: webhook.signature_scheme,
        header: webhook.signature_header,
        secret: secret ?? "",
      };
      if (secret === null || !hasValidSignature(signature, headers, bytes, clock.now())) {
        throw new ApiError(401, "The signature is wrong.");
      }
      return filters.inTurn(bytes, (payload) => answer(webhook, headers, payload));
    },
  };
}

const isFor = ({ trigger }: Automation, key: string): boolean =>
  trigger.type === "event" &&
  eventKeysOf(trigger.on ?? "*").some((pattern) => matchesGlob(key, pattern));

/** GitHub names what an event is about in a header, and in the event only what has happened to it. */
function keyOfGitHub(headers: ApiRequest["headers"], event: unknown): string {
  const subject = String(headers["x-github-event"] ?? "");
  const action = isRecord(event) && event.action;
  return subject && typeof action === "string" ? `${subject}.${action}` : subject;
}

/** Without one every event will do. */
const filterOf = ({ trigger }: Automation): string =>
  (trigger.type === "event" && trigger.filter?.trim()) || "`true`";

function readEvent(payload: string): unknown {
  try {
    const event: unknown = JSON.parse(payload);
    if (!isTooDeep(event)) return event;
  } catch {
    // Refused below.
  }
  throw new ApiError(400, "An event is sent as JSON.");
}

function deliveryIdOf(
  { signature_scheme }: Webhook,
  headers: ApiRequest["headers"],
  event: unknown,
): string {
  if (signature_scheme === "slack_v0") {
    return isRecord(event) && typeof event.event_id === "string" ? event.event_id : "";
  }
  return DELIVERY_HEADERS.map((name) => [headers[name]].flat()[0]).find(Boolean) ?? "";
}
