import { defaultSchema, type Schema } from "hast-util-sanitize";

type Attributes = NonNullable<Schema["attributes"]>[string];

const EXTRA_ELEMENTS = "img details summary figure figcaption mark kbd sub sup".split(" ");
const IMAGE_ATTRIBUTES = "src alt title width height loading".split(" ");

/** An element's own rule for classes would be stricter than the one for every element. */
const isNoClassRule = (attribute: Attributes[number]) =>
  typeof attribute === "string" || attribute[0] !== "className";

/** What raw HTML in a Markdown text may hold: what GitHub lets through, and a little more. */
export const MARKDOWN_SANITIZE_SCHEMA: Schema = {
  ...defaultSchema,
  // Among several sources the browser would choose by itself, and load what nobody has asked for.
  tagNames: [...(defaultSchema.tagNames ?? []), ...EXTRA_ELEMENTS].filter(
    (name) => name !== "source",
  ),
  attributes: {
    ...Object.fromEntries(
      Object.entries(defaultSchema.attributes ?? {}).map(([element, attributes]) => [
        element,
        attributes.filter(isNoClassRule),
      ]),
    ),
    "*": [...(defaultSchema.attributes?.["*"] ?? []), "className", "id"],
    a: ["href", "title", ["target", "_blank", "_self"], ["rel", /^(?!opener$)/i]],
    input: [...(defaultSchema.attributes?.input ?? []), "ariaLabel"],
    img: [...(defaultSchema.attributes?.img ?? []), ...IMAGE_ATTRIBUTES],
  },
  protocols: {
    ...defaultSchema.protocols,
    src: ["http", "https"],
    href: ["http", "https", "mailto", "tel", "conversation"],
  },
};
