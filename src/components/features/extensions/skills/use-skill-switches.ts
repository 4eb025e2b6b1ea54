import { useCallback, useLayoutEffect, useMemo, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { isSubstituteSettings, type Settings } from "#/api/settings/settings.ts";
import { useSaveSettings } from "#/hooks/settings/use-save-settings.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { runInTurn } from "#/utils/data/run-in-turn.ts";
import { displayRequestErrorToast } from "#/utils/toasts.tsx";

/** Which skills the agents of a cloud have: all but those on a list that its settings keep. */
export function useSkillSwitches(settings: Settings) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { mutateAsync: save } = useSaveSettings();
  const [choice, setChoice] = useState({ disabled: settings.disabled_skills, isSaved: true });
  // What the user has chosen stays until the settings can tell it themselves.
  const isInSettings = choice.isSaved && !isSubstituteSettings(settings);
  const disabled = isInSettings ? settings.disabled_skills : choice.disabled;
  const newest = useRef(disabled);
  useLayoutEffect(() => {
    newest.current = disabled;
  }, [disabled]);

  const setEnabled = useCallback(
    async (name: string, isEnabled: boolean) => {
      const others = newest.current.filter((other) => other !== name);
      const list = isEnabled ? others : [...others, name];
      newest.current = list;
      setChoice({ disabled: list, isSaved: false });
      try {
        // An older list that arrives late would undo a newer one.
        await runInTurn("disabled-skills", async () => {
          if (newest.current === list) await save({ disabled_skills: list });
        });
        if (newest.current === list) setChoice({ disabled: list, isSaved: true });
      } catch (error) {
        displayRequestErrorToast(error, t(I18nKey.ERROR$GENERIC));
      }
    },
    [save, t],
  );

  const isEnabled = useMemo(() => {
    const names = new Set(disabled);
    return (name: string) => !names.has(name);
  }, [disabled]);
  return { isEnabled, setEnabled };
}
