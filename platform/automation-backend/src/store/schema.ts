/**
 * Ids are stored without their dashes, times as ISO texts. Other programs write to these columns: what
 * they don't know lies in `record`, as JSON. Runs without one were written by them, and stay as they are.
 */
export const VERSIONS = [
  `
CREATE TABLE automations (
  id TEXT PRIMARY KEY,
  trigger TEXT NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  last_triggered_at TEXT,
  next_due_at TEXT,
  record TEXT NOT NULL
);
CREATE INDEX automations_by_age ON automations (created_at);
CREATE INDEX automations_by_due_time ON automations (next_due_at) WHERE next_due_at IS NOT NULL;
CREATE INDEX automations_by_event_source ON automations (json_extract(trigger, '$.source'));
CREATE TABLE automation_tags (
  automation_id TEXT NOT NULL REFERENCES automations ON DELETE CASCADE,
  tag TEXT NOT NULL,
  PRIMARY KEY (automation_id, tag)
);
CREATE INDEX automations_by_tag ON automation_tags (tag);
CREATE TABLE automation_runs (
  id TEXT PRIMARY KEY,
  automation_id TEXT NOT NULL REFERENCES automations ON DELETE CASCADE,
  status TEXT NOT NULL,
  error_detail TEXT,
  created_at TEXT NOT NULL,
  started_at TEXT,
  completed_at TEXT,
  conversation_id TEXT,
  timeout_at TEXT,
  sandbox_id TEXT,
  event_payload TEXT,
  bash_command_id TEXT,
  telemetry_distinct_id TEXT,
  cost REAL,
  record TEXT
);
CREATE INDEX runs_by_age ON automation_runs (automation_id, created_at);
CREATE INDEX runs_by_status ON automation_runs (automation_id, status);
CREATE INDEX active_runs ON automation_runs (automation_id)
  WHERE record IS NOT NULL AND status IN ('PENDING', 'RUNNING');
CREATE TABLE bundles (
  path TEXT PRIMARY KEY,
  created_at TEXT NOT NULL,
  content BLOB NOT NULL
);
CREATE TABLE drafts (
  id TEXT PRIMARY KEY,
  updated_at TEXT NOT NULL,
  record TEXT NOT NULL
);
CREATE INDEX drafts_by_age ON drafts (updated_at);
CREATE TABLE webhooks (
  id TEXT PRIMARY KEY,
  source TEXT NOT NULL UNIQUE,
  record TEXT NOT NULL
);
CREATE TABLE event_deliveries (
  source TEXT NOT NULL,
  delivery_id TEXT NOT NULL,
  received_at TEXT NOT NULL,
  PRIMARY KEY (source, delivery_id)
);
CREATE INDEX event_deliveries_by_age ON event_deliveries (received_at);
`,
  `
CREATE TABLE key_values (
  automation_id TEXT NOT NULL REFERENCES automations ON DELETE CASCADE,
  key TEXT NOT NULL,
  version INTEGER NOT NULL,
  updated_at TEXT NOT NULL,
  value TEXT NOT NULL,
  PRIMARY KEY (automation_id, key)
);
CREATE INDEX key_values_by_version ON key_values (automation_id, version);
`,
  `
CREATE TABLE factories (
  id TEXT PRIMARY KEY,
  name TEXT NOT NULL
);
CREATE INDEX automations_by_factory ON automations (json_extract(record, '$.factory_id'));
`,
  `
CREATE TABLE git_sync (
  only_row INTEGER PRIMARY KEY CHECK (only_row = 1),
  record TEXT NOT NULL
);
CREATE TABLE git_sync_files (
  automation_id TEXT PRIMARY KEY,
  record TEXT NOT NULL
);
`,
];
