/*
 * Asks the `sektor.levhaOku` mutation for the plate of this company and shows what comes back: a
 * reason as a warning, further notes as small lines, and a suggestion in a box where the user
 * confirms or cancels. There is no state besides the mutation's own data, so a reset clears
 * reason, notes and box together.
 */
import { Notice } from '#kit/fields/notice.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { notifyError } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import type { Company } from '#shared/contracts/sirket/companies.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';
import { NaceOnerisi } from './nace-suggestion-box.tsx';

/** Reads the company's activity code from a tax plate that the user picks. */
export function LevhadanNace({
  company,
  onConfirmed,
}: {
  company: Company;
  onConfirmed(company: Company): void;
}) {
  const read = useApiMutation('sektor.levhaOku', { invalidate: ['arsiv.liste'], onError: notifyError });
  // Before the first answer `data` is undefined, so the fallbacks leave nothing to draw. A note
  // with the same text as `reason` is filtered out below, or it would appear twice.
  const { suggestion, reason, notes = [] } = read.data ?? {};
  return (
    <div className="grid gap-2">
      <ActionButton
        type="button"
        permission="edit"
        module="yonetim"
        variant="outline"
        size="sm"
        className="justify-self-start"
        disabledReason={read.isPending ? 'Levha okunuyor…' : null}
        onClick={() => read.mutate({ companyId: company.id })}
      >
        Vergi levhasından oku
      </ActionButton>
      {reason && <Notice tone="warning">{reason}</Notice>}
      {notes
        .filter((note) => note !== reason)
        .map(
          eachText((note, key) => (
            <p key={key} className="text-muted text-xs">
              {note}
            </p>
          )),
        )}
      {suggestion && (
        <NaceOnerisi
          companyId={company.id}
          companyVersion={company.version}
          suggestion={suggestion}
          onConfirmed={(confirmed) => {
            // The answer is used up once confirmed; without the reset the box would go on offering
            // it.
            read.reset();
            onConfirmed(confirmed);
          }}
          onCancel={read.reset}
        />
      )}
    </div>
  );
}
