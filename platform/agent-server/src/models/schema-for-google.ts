import { isRecord } from "../../../server-kit/src/json/is-record.ts";

type Schema = Record<string, unknown>;

/**
 * Google refuses every request with a tool whose arguments are described in a way that it doesn't know,
 * as those of MCP servers often are. Its package leaves out much of that, but not what is left out here.
 */
export function schemaForGoogle({ allOf, ...schema }: Schema): Schema {
  if (Array.isArray(allOf)) return schemaForGoogle(Object.assign({}, ...allOf, schema));
  const { format, oneOf, anyOf = oneOf, items, enum: choices, ...same } = schema;
  const types = [schema.type].flat();
  const areTexts =
    Array.isArray(choices) && choices.every((choice) => typeof choice === "string") && choices[0];
  return {
    ...same,
    ...(format === "date-time" && { format }),
    ...(areTexts && types.includes("string") && { enum: choices }),
    ...(Array.isArray(anyOf) && { anyOf: anyOf.map(changeSchema) }),
    // Several describe the beginning of a list.
    ...(types.includes("array") && {
      items: changeSchema([items].flat()[0] ?? { type: "string" }),
    }),
    ...changeValues(schema, "properties"),
    ...changeValues(schema, "$defs"),
    ...changeValues(schema, "definitions"),
  };
}

const changeSchema = (schema: unknown) => (isRecord(schema) ? schemaForGoogle(schema) : schema);

function changeValues(schema: Schema, name: string): Schema {
  const schemas = schema[name];
  if (!isRecord(schemas)) return {};
  const changed = Object.entries(schemas).map(([key, value]) => [key, changeSchema(value)]);
  return { [name]: Object.fromEntries(changed) };
}
