import { create } from "zustand";

type ModelFlags = {
  /** Each as "velquin/" and the model's name. */
  freeModels: ReadonlySet<string>;
  /** Named in the same way; null when the backend has none. */
  defaultModel: string | null;
};

type FreeModelsState = ModelFlags & {
  /** Whether the default model is known, or known to be absent. */
  defaultModelReady: boolean;
  setFlags: (flags: ModelFlags) => void;
  markDefaultModelReady: () => void;
  resetFlags: () => void;
};

const NO_FLAGS = {
  freeModels: new Set<string>(),
  defaultModel: null,
  defaultModelReady: false,
};

/** What the active backend's catalogue says of the product's own models. */
export const useFreeModelsStore = create<FreeModelsState>()((set) => ({
  ...NO_FLAGS,
  setFlags: ({ freeModels, defaultModel }) =>
    set({ freeModels, defaultModel, defaultModelReady: true }),
  markDefaultModelReady: () => set({ defaultModelReady: true }),
  resetFlags: () => set(NO_FLAGS),
}));

export const useFreeModels = () => useFreeModelsStore((state) => state.freeModels);
export const useDefaultModel = () => useFreeModelsStore((state) => state.defaultModel);
export const useDefaultModelReady = () => useFreeModelsStore((state) => state.defaultModelReady);
