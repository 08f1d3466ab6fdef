/*
 * Stateless display pieces for a picked backup: one shows the recognised format, size, note and
 * warnings, the other is a field for choosing the accounting program. Both take what they show
 * from their props and shared labels, so the state stays with the caller.
 */
import type { ComponentProps } from 'react';
import { ChoiceField } from '#kit/fields/choice-field.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { BackupSessionView } from '#shared/contracts/kaynak/yedek.ts';
import { type AccountingProgram, KAYNAK_PROGRAM_LABELS } from '#shared/kaynak/programs.ts';
import { formatFileSize } from '#shared/text/display.ts';

/** What was recognised of a picked file, and what to know before it is restored. */
export const PickedFile = ({ session: { format, sizeBytes, warnings } }: { session: BackupSessionView }) => (
  <div className="wrap-anywhere grid gap-1 text-sm">
    <p className="flex items-center gap-2">
      <StatusBadge label={format.label} tone={format.supported ? 'success' : 'danger'} />
      <span className="text-muted tabular-nums">{formatFileSize(sizeBytes)}</span>
    </p>
    <p className="text-muted">{format.note}</p>
    {warnings.map(
      eachText((warning, key) => (
        <p key={key} className="text-warning">
          {warning}
        </p>
      )),
    )}
  </div>
);

/**
 * Offers three fixed programs in this order. The props are narrowed to `value` and `onChange`, so
 * that callers can't replace the list or its labels through the spread, which comes last and would
 * otherwise win.
 */
export const ProgramField = (
  props: Pick<ComponentProps<typeof ChoiceField<AccountingProgram>>, 'value' | 'onChange'>,
) => (
  <ChoiceField<AccountingProgram>
    label="Program"
    values={['zirve', 'gms', 'genel_sql']}
    labels={KAYNAK_PROGRAM_LABELS}
    {...props}
  />
);
