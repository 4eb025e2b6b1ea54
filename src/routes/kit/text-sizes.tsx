/*
 * Renders a kit page of text styles: headings, the scale of font sizes, and translated texts in
 * which some parts have a look of their own. It holds no state; the size examples come from one
 * table, and the same sentence in each makes them easy to compare.
 */
import { Specimen, SpecimenGroup } from "#/routes/kit/layout/specimen.tsx";
import { RichText } from "#/components/shared/rich-text.tsx";
import { I18nKey } from "#/i18n/declaration.ts";

export const title = "Text";

const SAMPLE = "The agent opened 3 files";

/**
 * Keys are captions and values are the classes applied. They differ for "text-title", which also
 * needs its own letter spacing. The classes are written in full so that Tailwind finds them, and
 * the order here is the order on the page.
 */
const SIZES = {
  "text-4xs": "text-4xs",
  "text-xs": "text-xs",
  "text-xs-plus": "text-xs-plus",
  "text-sm": "text-sm",
  "text-sm-plus": "text-sm-plus",
  "text-base": "text-base",
  "text-lg": "text-lg",
  "text-title": "text-title tracking-title",
};

/**
 * The command value contains "</cmd>", the closing tag of the very component that wraps it, to
 * show how RichText treats such a value.
 */
export default function TextSizes() {
  return (
    <>
      <SpecimenGroup title="Headings">
        <Specimen label="heading">
          <p className="heading">Let's start building</p>
        </Specimen>
        <Specimen label="h2">
          <h2 className="text-contrast text-lg font-semibold">Recent conversations</h2>
        </Specimen>
      </SpecimenGroup>
      <SpecimenGroup title="Sizes">
        {Object.entries(SIZES).map(([name, className]) => (
          <Specimen key={name} label={name}>
            <p className={className}>{SAMPLE}</p>
          </Specimen>
        ))}
        <Specimen label="font-mono text-sm">
          <code className="font-mono text-sm">git commit -m "Add tests"</code>
        </Specimen>
      </SpecimenGroup>
      <SpecimenGroup title="Texts with parts of their own look">
        <Specimen label="a value that looks like a tag">
          <p>
            <RichText
              i18nKey={I18nKey.ACTION_MESSAGE$RUN}
              values={{ command: "cat <file> </cmd>" }}
              components={{ cmd: <code className="text-contrast text-sm" /> }}
            />
          </p>
        </Specimen>
        <Specimen label="parts inside of a part">
          <p>
            <RichText
              i18nKey={I18nKey.AUTOMATIONS$EMPTY_OPTION_CONVERSATION_DESC}
              components={{
                example: <span className="whitespace-nowrap" />,
                cmd: <code className="text-contrast text-sm" />,
                punct: <></>,
              }}
            />
          </p>
        </Specimen>
      </SpecimenGroup>
    </>
  );
}
