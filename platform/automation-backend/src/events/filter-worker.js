// Evaluates the filters of automations apart from the service, which ends it when one takes too long.
import { registerFunction, search, TYPE_STRING } from "@jmespath-community/jmespath";
import { matchesGlob } from "../matches-glob.js";

/** No key of an event is longer. */
const MAX_TEXT = 500;

const TWO_TEXTS = [{ types: [TYPE_STRING] }, { types: [TYPE_STRING] }];
registerFunction(
  "icontains",
  ([text, part]) => text.toLowerCase().includes(part.toLowerCase()),
  TWO_TEXTS,
);
registerFunction("glob", ([text, pattern]) => matchesGlob(text, pattern), TWO_TEXTS);

/** Missing fields are the usual reason why there is no value. */
function evaluate(event, expression) {
  try {
    return search(event, expression);
  } catch {
    return null;
  }
}

/** What JMESPath takes for false. */
const isEmpty = (value) =>
  value == null ||
  value === false ||
  value === "" ||
  (typeof value === "object" && Object.keys(value).length === 0);

// The value itself stays here: it may hold one part of the event a million times over.
process.on("message", ({ payload, expressions }) => {
  const event = JSON.parse(payload);
  process.send(
    expressions.map((expression) => {
      const value = evaluate(event, expression);
      const text = typeof value === "string" && value.length <= MAX_TEXT ? value : null;
      return { holds: !isEmpty(value), text };
    }),
  );
});
process.send("ready");
