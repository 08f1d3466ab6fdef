import type { ReactNode } from 'react';
import { useFormOverScreen } from './open-forms.ts';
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
  const requestOpenChange = useFormOverScreen({ open: frame.open, onOpenChange, dirty, submitting });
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
    </SideFrame>
  );
}
