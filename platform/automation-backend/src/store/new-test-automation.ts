/*
 * Builds a whole automation for tests, enabled and started by cron, with a fresh id. Fields passed
 * in win because they are spread last.
 */
import { randomUUID } from "node:crypto";
import type { Automation } from "./automation.ts";

export const newAutomation = (fields: Partial<Automation>): Automation => ({
  id: randomUUID(),
  name: "Tidy up",
  trigger: { type: "cron", schedule: "0 9 * * *", timezone: "UTC" },
  enabled: true,
  state: "ACTIVE",
  prompt: "run: ls",
  model: null,
  tags: [],
  created_at: "2026-01-01T00:00:00.000Z",
  updated_at: "2026-01-01T00:00:00.000Z",
  last_triggered_at: null,
  ...fields,
});
