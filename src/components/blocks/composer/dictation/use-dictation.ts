/*
 * Takes one dictation from idle to recording and back, with `toggle` as the only way in. A base
 * URL in the settings selects recording for the service; without one, the browser's recognition is
 * used. The running capture sits in a ref, and its events move the status on until `onEnd` clears
 * both.
 */
import { useEffect, useRef, useState } from "react";
import { readTranscriptionEndpoint } from "#/utils/browser/transcription-endpoint.ts";
import {
  canRecordAudio,
  type Capture,
  type CaptureEvents,
  getSpeechRecognition,
  recognizeSpeech,
  recordSpeech,
  stopListening,
} from "./capture.ts";

export type DictationStatus = "idle" | "starting" | "recording" | "transcribing";

/** Turns speech into text: with the service of the user's settings, or else with the browser's own. */
export function useDictation({
  onTranscript,
  onError,
}: Pick<CaptureEvents, "onTranscript" | "onError">) {
  const [status, setStatus] = useState<DictationStatus>("idle");
  const captureRef = useRef<Capture | null>(null);
  const isMountedRef = useRef(true);
  useEffect(() => {
    // Set again here because Strict Mode runs the cleanup and then the effect once more on the
    // same ref.
    isMountedRef.current = true;
    return () => {
      isMountedRef.current = false;
      captureRef.current?.cancel();
    };
  }, []);

  const endpoint = readTranscriptionEndpoint();
  const Recognition = getSpeechRecognition();
  const isSupported = endpoint.baseUrl ? canRecordAudio() : Recognition !== undefined;

  const events: CaptureEvents = {
    onTranscribing: () => setStatus("transcribing"),
    onTranscript,
    onError,
    onEnd() {
      captureRef.current = null;
      setStatus("idle");
    },
  };

  async function open(): Promise<Capture | null> {
    if (!endpoint.baseUrl) return Recognition ? recognizeSpeech(Recognition, events) : null;
    setStatus("starting");
    const stream = await navigator.mediaDevices.getUserMedia({ audio: true });
    let capture: Capture | null = null;
    try {
      // The user may have left while the browser asked for permission. No capture is made then,
      // and the stream is given up below, as it is when `recordSpeech` throws.
      if (isMountedRef.current) capture = recordSpeech(stream, endpoint, events);
    } finally {
      if (!capture) stopListening(stream);
    }
    return capture;
  }

  async function toggle(): Promise<void> {
    if (status === "recording") captureRef.current?.stop();
    // Ignores clicks during the waits, and also ends the call that has just stopped a recording.
    if (status !== "idle") return;
    try {
      captureRef.current = await open();
      if (captureRef.current) setStatus("recording");
    } catch (error) {
      setStatus("idle");
      onError(error);
    }
  }
  return { status, isSupported, toggle };
}
