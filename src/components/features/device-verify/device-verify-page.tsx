/*
 * Shows the page on which a signed-in user approves a device's code. DeviceVerifyPage picks one
 * card at a time: the result, a spinner, the request to sign in, the confirmation of a code it was
 * given, or a form for typing one. The last two both lead to authorize, which awaits approve and
 * stores its result. From then on the page stays with that result until it is loaded anew.
 */
import { CircleCheck, CircleX } from "lucide-react";
import { type FormEvent, type ReactNode, useState } from "react";
import { useTranslation } from "react-i18next";
import { approveDevice } from "#/api/approve-device.ts";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { useIsAuthed } from "#/hooks/settings/use-is-authed.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { Typography } from "#/ui/typography.tsx";
import { statusToneBannerClassName } from "#/utils/classes/status-tone-classes.ts";
import { cn } from "#/utils/cn.ts";

/**
 * Holds a key rather than a text, so that the card translates it when it renders.
 */
type Result = { success: boolean; messageKey: I18nKey };

/**
 * Turns each outcome into a Result instead of rejecting, so that authorize needs no catch of its
 * own and can't leave the spinner running. True gives the success message, false the one for a
 * failure, and an exception a third.
 */
async function approve(userCode: string): Promise<Result> {
  try {
    // The await has to stay inside the try, or a rejection would pass by the catch. The choice
    // needs it as well, since a promise itself counts as true.
    return (await approveDevice(userCode))
      ? { success: true, messageKey: I18nKey.DEVICE$SUCCESS_MESSAGE }
      : { success: false, messageKey: I18nKey.DEVICE$ERROR_FAILED };
  } catch {
    return { success: false, messageKey: I18nKey.DEVICE$ERROR_OCCURRED };
  }
}

/** Lets a signed-in user allow a program that shows a code to work in their name. */
export function DeviceVerifyPage({ userCode }: { userCode: string | null }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { data: isAuthed, isLoading } = useIsAuthed();
  const [isProcessing, setIsProcessing] = useState(false);
  const [result, setResult] = useState<Result | null>(null);

  async function authorize(code: string) {
    // Puts the spinner in place of the card, whose button is then gone, so the same code isn't
    // sent twice.
    setIsProcessing(true);
    // Set before the flag is lowered, so that the card with the code can't show up again between
    // the two.
    setResult(await approve(code));
    setIsProcessing(false);
  }

  // Comes before the other checks, so a result stays on the page even when the sign-in state
  // changes later.
  if (result) return <ResultCard {...result} />;
  // Loading counts only while the user isn't known to be signed in. A later check that runs with
  // isAuthed still true leaves the card, and a code half typed into it, in place.
  if (isProcessing || (!isAuthed && isLoading)) {
    return (
      <Card>
        <div role="status" className="flex flex-col items-center gap-4 text-sm">
          <LoadingSpinner size="large" />
          {t(I18nKey.DEVICE$PROCESSING)}
        </div>
      </Card>
    );
  }
  // An undefined isAuthed also ends up here once loading is over, so a check that gave no data is
  // treated like a user who isn't signed in.
  if (!isAuthed) {
    return (
      <Card>
        <Typography.PageTitle>{t(I18nKey.DEVICE$AUTH_REQUIRED)}</Typography.PageTitle>
        <Typography.Paragraph>{t(I18nKey.DEVICE$SIGN_IN_PROMPT)}</Typography.Paragraph>
      </Card>
    );
  }
  // An empty code counts as none, as null does, and leads to the form. What is typed there goes to
  // authorize directly, without the confirmation card.
  return userCode ? (
    <ConfirmationCard userCode={userCode} onAuthorize={() => void authorize(userCode)} />
  ) : (
    <CodeForm onSubmit={(code) => void authorize(code)} />
  );
}

function Card({ children }: { children: ReactNode }) {
  return (
    <div className="flex min-h-full items-center justify-center p-4">
      <div className="border-border bg-base-secondary flex w-full max-w-md min-w-0 flex-col gap-5 rounded-xl border p-6">
        {children}
      </div>
    </div>
  );
}

/**
 * The result lives in the page's state, so trying again means loading the page anew, which brings
 * back the card or the form. After a success there is nothing more to do and no button.
 */
function ResultCard({ success, messageKey }: Result) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const Icon = success ? CircleCheck : CircleX;
  return (
    <Card>
      <div role="alert" className="flex flex-col items-center gap-3 text-center">
        <Icon
          aria-hidden
          className={cn("size-12", success ? "text-status-success" : "text-status-error")}
        />
        <Typography.PageTitle>
          {t(success ? I18nKey.DEVICE$SUCCESS_TITLE : I18nKey.DEVICE$ERROR_TITLE)}
        </Typography.PageTitle>
        <Typography.Paragraph>{t(messageKey)}</Typography.Paragraph>
      </div>
      {!success && (
        <BrandButton
          type="button"
          variant="primary"
          className="self-center"
          onClick={() => window.location.reload()}
        >
          {t(I18nKey.DEVICE$TRY_AGAIN)}
        </BrandButton>
      )}
    </Card>
  );
}

/**
 * Shows the code large and in full, wrapped if need be, so that the user can compare it with the
 * one on the device. Nothing is sent for approval before onAuthorize is called.
 */
function ConfirmationCard({
  userCode,
  onAuthorize,
}: {
  userCode: string;
  onAuthorize: () => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <Card>
      <Typography.PageTitle>{t(I18nKey.DEVICE$AUTHORIZATION_REQUEST)}</Typography.PageTitle>
      <div className="bg-surface-raised flex flex-col items-center gap-1 rounded-lg p-4 text-center">
        <span className="text-muted text-xs uppercase">{t(I18nKey.DEVICE$CODE_LABEL)}</span>
        <code className="text-contrast max-w-full font-mono text-2xl tracking-widest wrap-anywhere whitespace-pre-wrap">
          {userCode}
        </code>
      </div>
      <div className={cn(statusToneBannerClassName.warning, "rounded-lg p-3 text-sm")}>
        <p className="font-medium">{t(I18nKey.DEVICE$SECURITY_NOTICE)}</p>
        <p>{t(I18nKey.DEVICE$SECURITY_WARNING)}</p>
      </div>
      <Typography.Paragraph>{t(I18nKey.DEVICE$CONFIRM_PROMPT)}</Typography.Paragraph>
      <div className="flex flex-wrap gap-2 [&>*]:flex-auto">
        <BrandButton type="button" variant="secondary" onClick={() => window.close()}>
          {t(I18nKey.DEVICE$CANCEL)}
        </BrandButton>
        <BrandButton type="button" variant="primary" onClick={onAuthorize}>
          {t(I18nKey.DEVICE$AUTHORIZE)}
        </BrandButton>
      </div>
    </Card>
  );
}

/**
 * Keeps the typed code in its own state, which is lost once the page puts the spinner in place of
 * the form.
 */
function CodeForm({ onSubmit }: { onSubmit: (userCode: string) => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [code, setCode] = useState("");

  function submit(event: FormEvent) {
    // Without this the browser would submit the form itself and load a page, and the state would
    // be gone.
    event.preventDefault();
    if (code) onSubmit(code);
  }

  return (
    <Card>
      <Typography.PageTitle>{t(I18nKey.DEVICE$AUTHORIZATION_TITLE)}</Typography.PageTitle>
      <Typography.Paragraph>{t(I18nKey.DEVICE$ENTER_CODE_PROMPT)}</Typography.Paragraph>
      <form onSubmit={submit} className="flex flex-col gap-4">
        <SettingsInput
          name="user_code"
          label={t(I18nKey.DEVICE$CODE_INPUT_LABEL)}
          placeholder={t(I18nKey.DEVICE$CODE_PLACEHOLDER)}
          autoComplete="off"
          required
          value={code}
          onChange={setCode}
        />
        <BrandButton type="submit" variant="primary" className="w-full">
          {t(I18nKey.DEVICE$CONTINUE)}
        </BrandButton>
      </form>
    </Card>
  );
}
