// @vitest-environment jsdom
import { expect, test } from "vitest";
import { setTelemetryIdentity } from "./analytics-client.ts";
import { setTelemetryBackendContext } from "./event-properties.ts";
import { isFeedbackAvailable } from "./feedback.ts";
import { openTestAnalytics } from "./open-test-analytics.ts";
import { getPendingLocalTelemetryRevocationId, getTelemetryConsent } from "./telemetry-consent.ts";
import {
  clearTelemetryData,
  configureTelemetry,
  getTelemetryDistinctId,
  getTelemetryDistinctIdForConsentSync,
  setTelemetryConsent,
  trackEvent,
  trackTavrelNewSession,
} from "./telemetry.ts";

/**
 * Shared by all tests below, which also share consent, identity and storage. They depend on their
 * order: the first one expects that nothing has been received yet.
 */
const { address, received, waitForEvent } = await openTestAnalytics();

test("nothing is sent without a key, without consent, or to whoever wants no tracking", async () => {
  // Consent alone isn't enough. Without a key there is no id, and feedback is unavailable too.
  // This needs a test build without a key of its own.
  await setTelemetryConsent("granted");
  expect([await getTelemetryDistinctId(), isFeedbackAvailable()]).toEqual([null, false]);
  configureTelemetry({ apiKey: "phc_test", apiHost: address });

  const page = window as { doNotTrack?: string };
  // The browser's wish overrides the stored "granted", but feedback stays available, as the user
  // sends that on purpose.
  page.doNotTrack = "1";
  expect([getTelemetryConsent(), await getTelemetryDistinctId()]).toEqual(["denied", null]);
  expect(isFeedbackAvailable()).toBe(true);
  delete page.doNotTrack;

  // The page's own switch is stronger and takes feedback away as well.
  globalThis.__AGENT_TAVREL_DO_NOT_TRACK__ = true;
  // The choice is stored even now, yet reads as "denied" for as long as the switch is set.
  await setTelemetryConsent("granted");
  expect([getTelemetryConsent(), await getTelemetryDistinctId()]).toEqual(["denied", null]);
  expect(isFeedbackAvailable()).toBe(false);
  // The global outlives this test and would silence the ones after it.
  globalThis.__AGENT_TAVREL_DO_NOT_TRACK__ = undefined;

  await setTelemetryConsent("denied");
  await trackEvent("refused");
  expect(await getTelemetryDistinctIdForConsentSync()).toBeNull();
  expect(received).toEqual([]);
});

test("an event tells what it is about, and nothing that the address holds", async () => {
  // The secret is put in the query, the hash and the title, so that a leak from any of them shows
  // in the sent events.
  window.history.replaceState(null, "", "/launch?prompt=secret#key=secret");
  document.title = "secret";
  setTelemetryBackendContext({ backendKind: "local", agentServerVersion: " 1.2.3 " });
  await setTelemetryConsent("granted");
  // The second call must add nothing, because the first leaves a mark in the session storage. The
  // full list below would show a duplicate.
  await trackTavrelNewSession();
  await trackTavrelNewSession();
  // The event's own backend kind beats the local context and gives "remote", while a client_source
  // from the caller is replaced.
  await trackEvent("backend_added", { backend_kind: "cloud", client_source: "other" });
  // An address handed over as a property is cut down to its path too.
  await trackEvent("moved", { current_url: window.location.href });

  const events = await waitForEvent("moved");
  expect(JSON.stringify(events)).not.toContain("secret");
  expect(events.map(({ event, properties }) => [event, properties])).toEqual([
    ["$pageview", expect.objectContaining({ deployment_kind: "local", backend_version: "1.2.3" })],
    ["tavrel_new_session", expect.objectContaining({ is_first_use: true })],
    [
      "backend_added",
      expect.objectContaining({ deployment_kind: "remote", client_source: "agent_tavrel" }),
    ],
    ["moved", expect.objectContaining({ current_url: "http://localhost:3000/launch" })],
  ]);
});

test("a withdrawal holds at once, and remembers whose consent it was", async () => {
  setTelemetryIdentity("user-1", { email: "user@example.com" });
  await trackEvent("agreed");
  // Withdrawing keeps the id that the consent was given for, so that it can still be passed on
  // after the client has stopped.
  await setTelemetryConsent("denied");
  await trackEvent("refused");
  expect(getPendingLocalTelemetryRevocationId()).toBe("user-1");
  expect(await getTelemetryDistinctIdForConsentSync()).toBe("user-1");

  // The identity is dropped before consent returns; otherwise the new events would again belong to
  // user-1.
  setTelemetryIdentity(null);
  await setTelemetryConsent("granted");
  await trackEvent("agreed again");
  // Waiting for the last event makes the absence of "refused" mean something, since it would have
  // been sent earlier.
  const events = await waitForEvent("agreed again");
  const idOf = (name: string) => events.find(({ event }) => event === name)?.properties.distinct_id;
  expect(idOf("agreed")).toBe("user-1");
  expect(idOf("refused")).toBeUndefined();
  expect(idOf("agreed again")).not.toBe("user-1");
});

test("whoever is forgotten is asked again, and comes back as somebody else", async () => {
  // Consent is still granted from the test before, so there is an id to be forgotten.
  const before = await getTelemetryDistinctId();
  await clearTelemetryData();
  expect([getTelemetryConsent(), await getTelemetryDistinctId()]).toEqual(["pending", null]);
  // All that is left of them is what the automation backend has to be told.
  const kept = Object.entries(localStorage).filter(([, value]) =>
    String(value).includes(`${before}`),
  );
  // The comparison covers every entry of the local storage that contains the old id, whatever its
  // key.
  expect(kept).toEqual([["velquin-telemetry-consent-pending-local-revocation", before]]);
  await setTelemetryConsent("granted");
  expect(await getTelemetryDistinctId()).not.toBe(before);
});
