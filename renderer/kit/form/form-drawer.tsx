import { type ReactNode, useRef, useState } from 'react';
import { ConfirmDialog } from '../record/alert-dialog.tsx';
import { LeaveGuard } from './leave-guard.tsx';
import { useOpenForm } from './open-forms.ts';
import { RecordForm } from './record-form.tsx';
import { SideFrame } from './side-sheet.tsx';

interface Props {
  open: boolean;
  onOpenChange(open: boolean): void;
  title: string;
  description?: ReactNode;
  /** The record's scope: "Ortak kayıt: tüm şirketler". */
  context?: string;
  /** The fields. */
  children: ReactNode;
  onSubmit(): unknown;
  submitLabel?: string;
  submitting: boolean;
  /** Something was typed that closing would lose. */
  dirty: boolean;
  submitDisabledReason?: string | null;
  width?: number;
  footerExtra?: ReactNode;
}

/** The drawer in which a record is written. It doesn't close over unsaved changes without asking. */
export function FormDrawer({
  onOpenChange,
  context,
  children,
  onSubmit,
  submitLabel = 'Kaydet',
  submitting,
  dirty,
  submitDisabledReason,
  footerExtra,
  ...frame
}: Props) {
  const [discarding, setDiscarding] = useState(false);
  const requestOpenChange = (next: boolean) => {
    if (!next && dirty && !submitting) setDiscarding(true);
    else onOpenChange(next);
  };
  const answer = useRef<(closed: boolean) => void>(undefined);
  useOpenForm(frame.open && !submitting, async () => {
    requestOpenChange(false);
    return !dirty || new Promise((resolve) => (answer.current = resolve));
  });
  return (
    <SideFrame
      {...frame}
      onOpenChange={requestOpenChange}
      context={context && <p className="mt-1 font-medium text-accent text-sm">{context}</p>}
    >
      <RecordForm
        onSubmit={onSubmit}
        onCancel={() => requestOpenChange(false)}
        {...{ submitting, submitLabel, submitDisabledReason, footerExtra }}
      >
        {children}
      </RecordForm>
      {frame.open && dirty && !submitting && (
        <LeaveGuard description="Formda kaydedilmemiş değişiklikler var. Başka bir ekrana geçerseniz bu değişiklikler kaybolur." />
      )}
      <ConfirmDialog
        open={discarding}
        onOpenChange={(next) => {
          setDiscarding(next);
          answer.current?.(false);
        }}
        title="Kaydedilmemiş değişiklikler var"
        description="Formda kaydedilmemiş değişiklikler var. Çekmece kapatılırsa bu değişiklikler kaybolur."
        confirmLabel="Değişiklikleri bırak"
        destructive
        onConfirm={() => {
          answer.current?.(true);
          onOpenChange(false);
        }}
      />
    </SideFrame>
  );
}
