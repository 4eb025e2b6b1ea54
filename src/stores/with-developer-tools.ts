import { devtools } from "zustand/middleware";

/** Shows a store in the developer tools. What does that is left out of the page that users load. */
export const withDeveloperTools = (
  import.meta.env.DEV ? devtools : (createState: unknown) => createState
) as typeof devtools;
