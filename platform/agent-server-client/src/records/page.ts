/** One page of a long list; `next_page_id` is the id of the first item of the next one. */
export type Page<Item> = { items: Item[]; next_page_id: string | null };
