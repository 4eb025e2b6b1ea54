import type { UiEvent } from "#/types/conversation-event.ts";
import type { ChunkedList } from "#/utils/data/chunked-list.ts";

/** Events of old histories may lack a time: they come last. */
const getTime = ({ timestamp }: UiEvent) => timestamp || "\uffff";

export const isEarlier = (event: UiEvent, other: UiEvent | undefined) =>
  other !== undefined && getTime(event) < getTime(other);

const startTimes = new WeakMap<UiEvent, string>();
const getStartTime = (event: UiEvent) => startTimes.get(event) ?? getTime(event);

/** What is said while a step runs stands after it, though its result comes later. */
export function keepStart(event: UiEvent, ofEvent: UiEvent): void {
  const start = getStartTime(ofEvent);
  if (start < getStartTime(event)) startTimes.set(event, start);
}

type Order = (one: UiEvent, other: UiEvent) => number;

const orderBy =
  (getTime: (event: UiEvent) => string): Order =>
  (one, other) =>
    Number(getTime(one) > getTime(other)) - Number(getTime(one) < getTime(other));

export const byTime = orderBy(getTime);
export const byStart = orderBy(getStartTime);

/**
 * Puts a list in order whose first `orderedLength` items already are. It costs as much as the part
 * that changes: a whole conversation may arrive, one by one, before its newest events.
 */
export function sortEnd<Event extends UiEvent>(
  list: ChunkedList<Event>,
  orderedLength: number,
  order: Order,
  orderOfEqual: Order = () => 0,
): ChunkedList<Event> {
  const [earliest] = list.slice(orderedLength).sort(order);
  if (!earliest) return list;
  let start = orderedLength;
  for (; start > 0; start -= 1) {
    const above = list.at(start - 1);
    if (!above || order(earliest, above) >= 0) break;
  }
  const sorted = list
    .slice(start)
    .sort((one, other) => order(one, other) || orderOfEqual(one, other));
  return list.replaceFrom(start, sorted);
}
