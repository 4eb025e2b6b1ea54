import { isDesktopShell } from "#/utils/browser/desktop-shell.ts";
import type { TranscriptionEndpoint } from "#/utils/browser/transcription-endpoint.ts";
import { transcribeAudio } from "./transcribe-audio.ts";

/** Speech that is being taken. */
export type Capture = {
  /** Ends it, and delivers what was said. */
  stop: () => void;
  /** Ends it, and forgets what was said. */
  cancel: () => void;
};

export type CaptureEvents = {
  onTranscribing: () => void;
  onTranscript: (text: string) => void;
  onError: (error: unknown) => void;
  /** Always comes last. */
  onEnd: () => void;
};

// The types of the browser have no recogniser: not all browsers have one.
type SpeechRecognition = EventTarget & {
  continuous: boolean;
  interimResults: boolean;
  onresult: (event: { results: ArrayLike<ArrayLike<{ transcript: string }>> }) => void;
  onerror: (event: { error: string }) => void;
  onend: () => void;
  start: () => void;
  stop: () => void;
  abort: () => void;
};
type SpeechRecognitionConstructor = new () => SpeechRecognition;

/** None in the desktop's own window, whose recogniser reaches no service. */
export function getSpeechRecognition(): SpeechRecognitionConstructor | undefined {
  if (isDesktopShell()) return undefined;
  const { SpeechRecognition, webkitSpeechRecognition } = globalThis as {
    SpeechRecognition?: SpeechRecognitionConstructor;
    webkitSpeechRecognition?: SpeechRecognitionConstructor;
  };
  return SpeechRecognition ?? webkitSpeechRecognition;
}

export const canRecordAudio = (): boolean =>
  typeof MediaRecorder !== "undefined" && "mediaDevices" in navigator;

export const isMicrophoneDenied = (error: unknown): boolean =>
  error instanceof Error && (error.name === "NotAllowedError" || error.message === "not-allowed");

/** Lets the browser listen. */
export function recognizeSpeech(
  Recognition: SpeechRecognitionConstructor,
  { onTranscribing, onTranscript, onError, onEnd }: CaptureEvents,
): Capture {
  const recognizer = new Recognition();
  let transcript = "";
  let isCancelled = false;
  recognizer.continuous = true;
  recognizer.interimResults = false;
  recognizer.onresult = ({ results }) => {
    transcript = Array.from(results, (result) => result[0]?.transcript ?? "")
      .join(" ")
      .trim();
  };
  recognizer.onerror = ({ error }) => {
    if (error !== "aborted") onError(new Error(error));
  };
  // Also after an error: what was understood before it is worth having.
  recognizer.onend = () => {
    if (transcript && !isCancelled) onTranscript(transcript);
    onEnd();
  };
  recognizer.start();
  return {
    stop() {
      onTranscribing();
      recognizer.stop();
    },
    cancel() {
      isCancelled = true;
      recognizer.abort();
    },
  };
}

/** Records, and lets the user's service understand it. */
export function recordSpeech(
  stream: MediaStream,
  endpoint: TranscriptionEndpoint,
  { onTranscribing, onTranscript, onError, onEnd }: CaptureEvents,
): Capture {
  const recorder = new MediaRecorder(stream);
  const pieces: Blob[] = [];
  let isCancelled = false;

  async function finish(): Promise<void> {
    stopListening(stream);
    if (isCancelled) return;
    onTranscribing();
    const text = await transcribeAudio(new Blob(pieces, { type: recorder.mimeType }), endpoint);
    if (text && !isCancelled) onTranscript(text);
  }
  recorder.ondataavailable = ({ data }) => pieces.push(data);
  recorder.onstop = () => void finish().catch(onError).finally(onEnd);
  recorder.start();
  return {
    stop: () => recorder.stop(),
    cancel() {
      isCancelled = true;
      if (recorder.state !== "inactive") recorder.stop();
    },
  };
}

export function stopListening(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop();
}
