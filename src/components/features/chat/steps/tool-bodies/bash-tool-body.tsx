/*
 * Shows a shell command and, once there is a result, its output. The command and the risk warning
 * can appear from the action alone, while BashOutput is added only with an observation. A failing
 * exit code is put above the output as a badge.
 */
import { useTranslation } from "react-i18next";
import { getSecurityRiskKey, isWorthWarning } from "../details-text.ts";
import { joinTextParts, readText } from "#/utils/conversations/tool-record.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { statusToneBadgeClassName } from "#/utils/classes/status-tone-classes.ts";
import { cn } from "#/utils/cn.ts";
import { stripAnsi } from "#/utils/data/strip-ansi.ts";
import type { ToolBodyProps } from "./tool-body-props.ts";
import { ToolCodeBlock } from "./tool-code-block.tsx";

export function BashToolBody({ action, observation }: ToolBodyProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const result = observation?.observation;
  // The result's command is preferred, and the call's fills in while there is no result or when
  // the result names none.
  const command = readText(result?.command) || readText(action?.action.command);
  // The warning depends on the action, so an observation that comes without its action shows no
  // risk.
  return (
    <div className="flex flex-col gap-2">
      {command && <ToolCodeBlock code={command} language="bash" />}
      {action && isWorthWarning(action.security_risk) && (
        <p className="text-danger text-xs">{t(getSecurityRiskKey(action.security_risk))}</p>
      )}
      {result && (
        <BashOutput output={stripAnsi(joinTextParts(result.content))} exitCode={result.exit_code} />
      )}
    </div>
  );
}

/** A command that ran out of time has the exit code -1, which means nothing to a reader. */
const isFailure = (exitCode: unknown): exitCode is number =>
  typeof exitCode === "number" && exitCode !== 0 && exitCode !== -1;

/**
 * `exitCode` is unknown because it comes straight from the tool's record; isFailure narrows it to
 * a number. Codes such as 1 or 127 get the badge, while 0, -1 and a missing code do not.
 */
function BashOutput({ output, exitCode }: { output: string; exitCode: unknown }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <>
      {isFailure(exitCode) && (
        <p
          className={cn(
            "self-start rounded-md px-1.5 py-0.5 text-xs",
            statusToneBadgeClassName.danger,
          )}
        >
          {t(I18nKey.OBSERVATION$EXIT_CODE, { code: exitCode })}
        </p>
      )}
      <ToolCodeBlock
        code={output}
        language="bash"
        placeholder={t(I18nKey.OBSERVATION$COMMAND_NO_OUTPUT)}
        expandable
        wrapLongLines
        expansionKey="bash-output"
      />
    </>
  );
}
