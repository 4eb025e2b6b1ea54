/*
 * Checks the exported CSV as one exact string, for a failed run with awkward text and a pending
 * run with hardly any data, so that column order, quoting, empty fields and the final newline are
 * all fixed.
 */
import { expect, test } from "vitest";
import { toActivityLogCsv, toActivityLogRecord } from "./activity-log.ts";

const automation = {
  id: "a1",
  name: "Nightly",
  enabled: true,
  created_at: "2026-01-01T00:00:00Z",
  trigger: { type: "cron", schedule: "0 3 * * *" },
} as const;

test("the log of runs can be read by spreadsheets", () => {
  const records = [
    {
      id: "r1",
      status: "FAILED",
      conversation_id: "c 1",
      started_at: "2026-01-02T03:00:00.000Z",
      completed_at: "2026-01-02T03:00:01.500Z",
      error_detail: 'No "key",\nno work',
      cost: 0.5,
      current_phase: " Starting ",
    } as const,
    { id: "r2", status: "PENDING", current_phase: " " } as const,
  ].map((run) => toActivityLogRecord(automation, run, "https://here.example"));
  // The trigger is written as JSON, whose quotes and comma force the field into quotes with each
  // inner quote doubled. The blank phase of r2 must end up as an empty field.
  const trigger = '"{""type"":""cron"",""schedule"":""0 3 * * *""}"';
  expect(toActivityLogCsv(records)).toBe(
    `run_id,automation_id,automation_name,trigger,start_time,end_time,duration_seconds,status,conversation_id,conversation_url,error,cost,phase
r1,a1,Nightly,${trigger},2026-01-02T03:00:00.000Z,2026-01-02T03:00:01.500Z,1.5,FAILED,c 1,https://here.example/conversations/c%201,"No ""key"",
no work",0.5,Starting
r2,a1,Nightly,${trigger},,,,PENDING,,,,,
`,
  );
});
