/*
 * Offers a button that tests the saved SMTP account and shows how the last test ended. The request
 * carries no settings, which is why reasonAgainst blocks the button while the form has edits or no
 * account is saved.
 */
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { useApiMutation } from '#renderer/app/api/hooks.ts';
import type { ShareSettingsView } from '#shared/contracts/rapor/paylasim.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { formatDateTime } from '#shared/text/dates.ts';

interface Props {
  smtp: ShareSettingsView['smtp'];
  /** The form holds edits: only what is saved can be tested. */
  dirty: boolean;
}

/**
 * Edits are checked first: someone who has just typed a first account is told to save the changes,
 * though the account is not configured either.
 */
function reasonAgainst({ smtp, dirty }: Props): string | null {
  if (dirty) return 'Önce değişiklikleri kaydedin.';
  return smtp.configured ? null : 'Önce SMTP hesabını kaydedin.';
}

export function SmtpTest({ smtp, dirty }: Props) {
  // A call that succeeds may still report a failed test. With ok false its message is shown as an
  // error, while onError handles a call that itself failed.
  const test = useApiMutation('paylasim.smtpTest', {
    onSuccess: ({ ok, message }) =>
      ok ? notifySuccess(message) : notifyError(new ZvError('IC_HATA', message)),
    onError: notifyError,
  });
  // Read from the stored settings, not from the reply above, so the line changes only when new
  // settings are passed in.
  const { lastTest } = smtp;
  return (
    <div className="flex items-start gap-3">
      <ActionButton
        type="button"
        variant="outline"
        permission="manageUsers"
        module="yonetim"
        disabledReason={reasonAgainst({ smtp, dirty })}
        disabled={test.isPending}
        onClick={() => test.mutate({})}
      >
        {test.isPending ? 'Deneniyor…' : 'Bağlantıyı test et'}
      </ActionButton>
      {lastTest && (
        <p className="min-w-0 text-muted text-sm">
          Son deneme {formatDateTime(lastTest.at)}: {lastTest.message}
        </p>
      )}
    </div>
  );
}
