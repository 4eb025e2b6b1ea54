/** What automations and people write down about the work of a factory. */
export type Worklog = {
  /** Tells it from the others of its factory. */
  slug: string;
  name: string;
  is_default: boolean;
  entry_count: number;
  json_entry_count: number;
  last_entry_at: string | null;
};

export type WorklogAuthor = {
  /** "automation", or a person. */
  kind: string;
  /** Of an automation. */
  name?: string | null;
  /** Of a person. */
  id?: string | null;
};

export type WorklogEntry = {
  id: string;
  author: WorklogAuthor;
  created_at: string;
  /** "json", or Markdown. */
  content_type: string;
  title?: string | null;
  body: string;
};

export type WorklogEntryPage = {
  items: WorklogEntry[];
  has_more: boolean;
  next_cursor?: string | null;
};
