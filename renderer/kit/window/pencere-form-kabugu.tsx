import { type ReactNode, useContext, useEffect } from 'react';
import { RecordForm } from '../form/record-form.tsx';
import { PencereContext } from './pencere-context.ts';

interface Props {
  description?: ReactNode;
  /** What the record belongs to. */
  context?: ReactNode;
  /** The fields. */
  children: ReactNode;
  onSubmit(): unknown;
  onOpenChange(open: boolean): void;
  submitLabel?: string;
  submitting: boolean;
  dirty: boolean;
  submitDisabledReason?: string | null;
  footerExtra?: ReactNode;
}

/** The form that fills a window. The window may name its buttons, and asks before it closes over unsaved input. */
export function PencereFormKabugu({
  description,
  context,
  children,
  onOpenChange,
  submitLabel = 'Kaydet',
  dirty,
  ...form
}: Props) {
  const pencere = useContext(PencereContext);
  const setFormDirty = pencere?.setFormDirty;
  useEffect(() => {
    setFormDirty?.(dirty);
    return () => setFormDirty?.(false);
  }, [setFormDirty, dirty]);
  return (
    <RecordForm
      {...form}
      submitLabel={pencere?.submitLabel ?? submitLabel}
      cancelLabel={pencere?.cancelLabel}
      onCancel={() => (pencere ? pencere.requestClose() : onOpenChange(false))}
    >
      {description && <div className="text-muted">{description}</div>}
      {context && <div className="rounded-md bg-sunken px-3 py-2 text-sm">{context}</div>}
      {children}
    </RecordForm>
  );
}
