import type { ErrorClassification } from "@velquin/agent-server-client";
import { create } from "zustand";
import {
  BACKEND_REQUEST_TIMEOUT_MESSAGE,
  CORS_OR_NETWORK_ERROR_MESSAGE,
} from "#/utils/errors/user-facing-error.ts";

type ErrorType = "conversation" | "connection";

type ErrorMessage = {
  errorMessage: string | null;
  errorType: ErrorType | null;
  errorCode: string | null;
  errorClassification: ErrorClassification | null;
};

type ErrorMessageState = ErrorMessage & {
  setErrorMessage: (
    message: string,
    type?: ErrorType,
    code?: string | null,
    classification?: ErrorClassification | null,
  ) => void;
  removeErrorMessage: () => void;
  /** For when the connection is back: it says nothing about what went wrong in the conversation. */
  clearConnectionError: () => void;
};

const NO_ERROR: ErrorMessage = {
  errorMessage: null,
  errorType: null,
  errorCode: null,
  errorClassification: null,
};

/** Whoever reports these, they are about the connection. */
const CONNECTION_MESSAGES: readonly unknown[] = [
  CORS_OR_NETWORK_ERROR_MESSAGE,
  BACKEND_REQUEST_TIMEOUT_MESSAGE,
];

const isConnectionError = ({ errorType, errorMessage }: ErrorMessage) =>
  errorType === "connection" || CONNECTION_MESSAGES.includes(errorMessage);

/** The one error that the open conversation shows. */
export const useErrorMessageStore = create<ErrorMessageState>()((set) => ({
  ...NO_ERROR,
  setErrorMessage: (
    errorMessage,
    errorType = "conversation",
    errorCode = null,
    errorClassification = null,
  ) => set({ errorMessage, errorType, errorCode, errorClassification }),
  removeErrorMessage: () => set(NO_ERROR),
  clearConnectionError: () => set((state) => (isConnectionError(state) ? NO_ERROR : state)),
}));
