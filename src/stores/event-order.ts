import type { UiEvent } from "#/types/conversation-event.ts";
import type { ChunkedList } from "#/utils/data/chunked-list.ts";

/** Events of old histories may lack a time: they come last. */
const getTime = ({ timestamp }: UiEvent) => timestamp || "\uffff";

/** Of what stands for a step that had begun earlier. */
const beginnings = new WeakMap<UiEvent, string>();
const getBeginning = (event: UiEvent) => beginnings.get(event) ?? getTime(event);

/** The result of a step stands where the step has begun, whatever was said meanwhile. */
export function keepBeginning(result: UiEvent, step: UiEvent): void {
  beginnings.set(result, getBeginning(step));
}

function createOrder(timeOf: (event: UiEvent) => string) {
  const isEarlier = (event: UiEvent, other: UiEvent | undefined) =>
    other !== undefined && timeOf(event) < timeOf(other);
  const compare = (event: UiEvent, other: UiEvent) =>
    Number(isEarlier(other, event)) - Number(isEarlier(event, other));
  return {
    isEarlier,
    /**
     * Puts a list in order whose first `orderedLength` items already are. It costs as much as the part
     * that changes: a whole conversation may arrive, one by one, before its newest events.
     */
    sortEnd<Event extends UiEvent>(
      list: ChunkedList<Event>,
      orderedLength: number,
      /** For events of one time. */
      compareEqual: (event: UiEvent, other: UiEvent) => number,
    ): ChunkedList<Event> {
      const [earliest] = list.slice(orderedLength).sort(compare);
      if (!earliest) return list;
      let start = orderedLength;
      while (start > 0 && isEarlier(earliest, list.at(start - 1))) start -= 1;
      const end = list.slice(start);
      return list.replaceFrom(
        start,
        end.sort((event, other) => compare(event, other) || compareEqual(event, other)),
      );
    },
  };
}

/** Of what has happened. */
export const eventOrder = createOrder(getTime);
/** Of what the conversation shows. */
export const renderOrder = createOrder(getBeginning);
