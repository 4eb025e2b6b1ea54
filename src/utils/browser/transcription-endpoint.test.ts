// @vitest-environment jsdom
import { expect, test } from "vitest";
import { readTranscriptionEndpoint, writeTranscriptionEndpoint } from "./transcription-endpoint.ts";

test("the endpoint outlasts the browser's session, its key does not", () => {
  writeTranscriptionEndpoint({ baseUrl: " http://localhost:8000/v1 ", apiKey: "secret" });
  // Names only the model, so the address and the key must come through from the first write,
  // trimmed by the read in between.
  writeTranscriptionEndpoint({ model: "large" });
  const endpoint = { baseUrl: "http://localhost:8000/v1", model: "large" };
  expect(readTranscriptionEndpoint()).toEqual({ ...endpoint, apiKey: "secret" });
  expect(JSON.stringify(localStorage)).not.toContain("secret");
  // Does what the end of a session would do.
  sessionStorage.clear();
  expect(readTranscriptionEndpoint()).toEqual({ ...endpoint, apiKey: "" });

  // JSON that is cut off parses to undefined, so the fields come back empty.
  localStorage.setItem("velquin-transcription-endpoint", '{"baseUrl":');
  expect(readTranscriptionEndpoint()).toEqual({ baseUrl: "", apiKey: "", model: "" });
});
