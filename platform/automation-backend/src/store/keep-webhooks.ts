/*
 * Keeps each webhook as one JSON record and notes which deliveries have arrived. Reads parse the
 * record; the id, source and time columns serve to select, to sort and to keep out duplicates.
 */
import type { Database } from "./open-database.ts";

/** A source of events that the owner has set up. */
export type Webhook = {
  id: string;
  name: string;
  source: string;
  enabled: boolean;
  event_key_expr: string;
  signature_header: string;
  signature_scheme: "hmac_sha256_hex" | "standard_webhooks" | "slack_v0";
  sealedSecret: string;
};

/** Senders repeat what they could not deliver for some days at most. */
const DELIVERIES_KEPT_MS = 7 * 86_400_000;

export const keepWebhooks = (database: Database, now: () => Date) => ({
  find: (id: string) =>
    database.records<Webhook>("SELECT record FROM webhooks WHERE id = ?", [id])[0] ?? null,
  findBySource: (source: string) =>
    database.records<Webhook>("SELECT record FROM webhooks WHERE source = ?", [source])[0] ?? null,
  // An id that is stored already gets only a new record: its source column keeps the first value,
  // so the source of a webhook has to stay the same. A source that another id holds breaks the
  // UNIQUE rule and throws.
  save(webhook: Webhook): void {
    database.write(
      `INSERT INTO webhooks VALUES (?, ?, ?) ON CONFLICT (id) DO UPDATE SET record = excluded.record`,
      [webhook.id, webhook.source, JSON.stringify(webhook)],
    );
  },
  remove: (id: string) => database.write("DELETE FROM webhooks WHERE id = ?", [id]) > 0,
  page: (limit: number, offset: number) => ({
    webhooks: database.records<Webhook>(
      "SELECT record FROM webhooks ORDER BY rowid DESC LIMIT ? OFFSET ?",
      [limit, offset],
    ),
    total: database.count("webhooks"),
  }),
  enabledSources: () =>
    database
      .records<Webhook>("SELECT record FROM webhooks ORDER BY source")
      .filter(({ enabled }) => enabled)
      .map(({ source }) => source),
  /** False for an event that has arrived before. */
  noteDelivery(source: string, deliveryId: string): boolean {
    const time = now();
    // ISO texts in UTC sort by time, so `<` compares moments: on the 9th at noon, what came before
    // the 2nd at noon goes.
    database.write("DELETE FROM event_deliveries WHERE received_at < ?", [
      new Date(time.getTime() - DELIVERIES_KEPT_MS).toISOString(),
    ]);
    const values = [source, deliveryId, time.toISOString()];
    // The key is source and delivery id together, so a repeat writes 0 rows.
    return database.write("INSERT OR IGNORE INTO event_deliveries VALUES (?, ?, ?)", values) > 0;
  },
});
