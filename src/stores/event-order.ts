import type { UiEvent } from "#/types/conversation-event.ts";
import type { ChunkedList } from "#/utils/data/chunked-list.ts";

/** Events of old histories may lack a time: they come last. */
const getTime = ({ timestamp }: UiEvent) => timestamp || "\uffff";

export const isEarlier = (event: UiEvent, other: UiEvent | undefined) =>
  other !== undefined && getTime(event) < getTime(other);

export const compareTime = (event: UiEvent, other: UiEvent) =>
  Number(isEarlier(other, event)) - Number(isEarlier(event, other));

/**
 * Puts a list in order whose first `orderedLength` items already are. It costs as much as the part
 * that changes: a whole conversation may arrive, one by one, before its newest events.
 */
export function sortEnd<Event extends UiEvent>(
  list: ChunkedList<Event>,
  orderedLength: number,
  compare = compareTime,
): ChunkedList<Event> {
  const [earliest] = list.slice(orderedLength).sort(compareTime);
  if (!earliest) return list;
  let start = orderedLength;
  while (start > 0 && isEarlier(earliest, list.at(start - 1))) start -= 1;
  return list.replaceFrom(start, list.slice(start).sort(compare));
}
