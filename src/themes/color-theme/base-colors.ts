import plugin from "tailwindcss/plugin";
import { greyScaleProperties, libraryColorProperties } from "./color-palettes.ts";

/** What the stylesheet (styles/page.css) falls back to where no theme has been applied. */
export default plugin((api) =>
  api.addBase({
    "[data-agent-server-ui]": {
      ...greyScaleProperties("deepsea"),
      ...libraryColorProperties("deepsea"),
    },
  }),
);
