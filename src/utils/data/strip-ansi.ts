/** Colours and other styles, movements of the cursor, titles of the window, sets of characters. */
const CONTROL_SEQUENCE =
  // eslint-disable-next-line no-control-regex -- control sequences are what it looks for.
  /\u001b(?:\[[0-?]*[ -/]*[@-~]|\][^\u0007\u001b]*(?:\u0007|\u001b\\)|[ -/]*[0-Z\\^-~])/g;

/** What a command has printed, without what it tells only a terminal. */
export const stripAnsi = (text: string): string => text.replace(CONTROL_SEQUENCE, "");
