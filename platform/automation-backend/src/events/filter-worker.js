// Evaluates the filters of automations apart from the service, which ends it when one takes too long.
import { registerFunction, search, TYPE_STRING } from "@jmespath-community/jmespath";
import { parentPort } from "node:worker_threads";

/** No key of an event is longer. */
const MAX_TEXT = 500;

registerFunction("icontains", ([text, part]) => text.toLowerCase().includes(part.toLowerCase()), [
  { types: [TYPE_STRING] },
  { types: [TYPE_STRING] },
]);

function evaluate(event, expression) {
  try {
    return { value: search(event, expression) };
  } catch (error) {
    return { problem: error instanceof Error ? error.message : String(error) };
  }
}

/** What JMESPath takes for false. */
const isEmpty = (value) =>
  value == null ||
  value === false ||
  value === "" ||
  (typeof value === "object" && Object.keys(value).length === 0);

// The value itself stays here: it may hold one part of the event a million times over.
parentPort.on("message", ({ payload, expressions }) => {
  const event = JSON.parse(payload);
  parentPort.postMessage(
    expressions.map((expression) => {
      const { value, problem } = evaluate(event, expression);
      const text = typeof value === "string" && value.length <= MAX_TEXT ? value : null;
      return { holds: !isEmpty(value), text, problem };
    }),
  );
});
parentPort.postMessage("ready");
