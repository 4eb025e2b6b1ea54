/*
 * Compares whole texts before and after, so that line breaks and text around the block are checked
 * too.
 */
import { expect, test } from "vitest";
import { redactCustomSecrets } from "./redact-custom-secrets.ts";

// In the key of several lines, "q2Vh==" and "abc=" look like entries but have nothing after the
// sign, so they vanish with the value, while "Proc-Type: 4" passes for an entry.
test.each([
  [
    "one line each",
    "A: b\n<CUSTOM_SECRETS>\nTOKEN: abc \nKEY=x=y\nOLD: <secret-hidden>\n</CUSTOM_SECRETS>\nB: c",
    "A: b\n<CUSTOM_SECRETS>\nTOKEN: <secret-hidden>\nKEY=<secret-hidden>\nOLD: <secret-hidden>\n</CUSTOM_SECRETS>\nB: c",
  ],
  [
    "a key of several lines",
    "<CUSTOM_SECRETS>\nPEM: -----BEGIN KEY-----\nProc-Type: 4\n\nMIIEow\nq2Vh==\nabc=\n-----END KEY-----\nNEXT: x\n</CUSTOM_SECRETS>",
    "<CUSTOM_SECRETS>\nPEM: <secret-hidden>\nProc-Type: <secret-hidden>\nNEXT: <secret-hidden>\n</CUSTOM_SECRETS>",
  ],
  [
    "a value that begins on the next line",
    "<CUSTOM_SECRETS>\nNOTE:\nfirst\nsecond\n\nThese are secrets.",
    "<CUSTOM_SECRETS>\nNOTE:",
  ],
  [
    "a block that never ends",
    "<custom_secrets>\nTOKEN: abc",
    "<custom_secrets>\nTOKEN: <secret-hidden>",
  ],
])("%s is hidden", (_case, text, expected) => {
  expect(redactCustomSecrets(text)).toBe(expected);
});
