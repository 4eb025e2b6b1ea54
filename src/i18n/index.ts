import {
  createInstance,
  type i18n as I18n,
  type LanguageDetectorModule,
  type TOptions,
} from "i18next";
import resourcesToBackend from "i18next-resources-to-backend";
import { initReactI18next } from "react-i18next";
import { buildAgentTavrelPath } from "#/utils/browser/base-path.ts";
import { readBrowserStorage, writeBrowserStorage } from "#/utils/browser/browser-storage.ts";

/** The page's only translation namespace, and so the name of every locale file. */
export const VELQUIN_I18N_NAMESPACE = "velquin";

// The completeness check finds the codes by reading these lines as text: keep one entry a line.
export const AvailableLanguages = [
  { label: "English", value: "en" },
  { label: "日本語", value: "ja" },
  { label: "简体中文", value: "zh-CN" },
  { label: "繁體中文", value: "zh-TW" },
  { label: "한국어", value: "ko-KR" },
  { label: "Norsk", value: "no" },
  { label: "Arabic", value: "ar" },
  { label: "Deutsch", value: "de" },
  { label: "Français", value: "fr" },
  { label: "Italiano", value: "it" },
  { label: "Português", value: "pt" },
  { label: "Español", value: "es" },
  { label: "Català", value: "ca" },
  { label: "Türkçe", value: "tr" },
  { label: "Українська", value: "uk" },
  { label: "Bahasa Indonesia", value: "id" },
];

const GENERAL_PLURAL = "_other";

/** A language has more plural forms than its file: those would be shown in English. */
export function addPluralForms(texts: Record<string, string>): Record<string, string> {
  for (const [key, text] of Object.entries(texts)) {
    if (key.endsWith(GENERAL_PLURAL)) texts[key.slice(0, -GENERAL_PLURAL.length)] ??= text;
  }
  return texts;
}

/** A file that does not load leaves its language empty, and its texts fall back to English. */
function createLocaleLoader() {
  const locales = buildAgentTavrelPath("/locales");
  return resourcesToBackend(async (language: string, namespace: string) => {
    const response = await fetch(`${locales}/${language}/${namespace}.json`);
    if (!response.ok) throw new Error(`The texts of "${language}" answered ${response.status}.`);
    return addPluralForms((await response.json()) as Record<string, string>);
  });
}

const LANGUAGE_KEY = "i18nextLng";

const languageDetector: LanguageDetectorModule = {
  type: "languageDetector",
  detect() {
    // The language of the user's settings, which load much later.
    const remembered = readBrowserStorage("localStorage", LANGUAGE_KEY);
    // The page is also built where there is no browser.
    const preferred = typeof navigator === "undefined" ? [] : (navigator.languages ?? []);
    return remembered ? [remembered, ...preferred] : preferred;
  },
  cacheUserLanguage: (language) => void writeBrowserStorage("localStorage", LANGUAGE_KEY, language),
};

const initializations = new WeakMap<I18n, Promise<unknown>>();

/** Starts loading the instance's texts, once. `waitForI18n` tells when they are there. */
export function initializeI18n(instance: I18n): I18n {
  if (initializations.has(instance)) return instance;
  const initialization = instance
    .use(createLocaleLoader())
    .use(languageDetector)
    .use(initReactI18next)
    .init({
      fallbackLng: "en",
      debug: false,
      supportedLngs: AvailableLanguages.map(({ value }) => value),
      nonExplicitSupportedLngs: false,
      ns: VELQUIN_I18N_NAMESPACE,
      defaultNS: VELQUIN_I18N_NAMESPACE,
      fallbackNS: VELQUIN_I18N_NAMESPACE,
      // React escapes what it shows.
      interpolation: { escapeValue: false },
      // Some callers look up messages that may be keys; a message can hold these signs.
      keySeparator: false,
      nsSeparator: false,
      react: { useSuspense: false },
    });
  initializations.set(instance, initialization);
  return instance;
}

export function createAgentServerI18n(): I18n {
  return initializeI18n(createInstance());
}

let defaultInstance: I18n | null = null;
let activeInstance: I18n | null = null;

export function getDefaultI18n(): I18n {
  defaultInstance ??= createAgentServerI18n();
  return defaultInstance;
}

export function getI18n(): I18n {
  return activeInstance ?? getDefaultI18n();
}

export function setI18n(instance?: I18n): I18n {
  activeInstance = instance ?? getDefaultI18n();
  return activeInstance;
}

export async function waitForI18n(instance: I18n = getDefaultI18n()): Promise<I18n> {
  await initializations.get(instance);
  return instance;
}

function withNamespace(options: unknown): TOptions {
  if (options === undefined) return { ns: VELQUIN_I18N_NAMESPACE };
  const isPlainObject = typeof options === "object" && options !== null && !Array.isArray(options);
  return (isPlainObject ? { ns: VELQUIN_I18N_NAMESPACE, ...options } : options) as TOptions;
}

/** For code outside of components: whatever instance is active at the moment of each access. */
export const i18n = new Proxy({} as I18n, {
  get(_target, member) {
    const instance = getI18n();
    if (member === "t") {
      return (key: string, options?: unknown) => instance.t(key, withNamespace(options));
    }
    if (member === "exists") {
      return (key: string, options?: unknown) => instance.exists(key, withNamespace(options));
    }
    const value: unknown = Reflect.get(instance, member);
    return typeof value === "function" ? value.bind(instance) : value;
  },
  set: (_target, member, value) => Reflect.set(getI18n(), member, value),
});
