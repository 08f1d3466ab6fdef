import type { FormEvent, KeyboardEvent, ReactNode } from 'react';
import { Button } from '../primitives/button.tsx';

interface Props {
  /** The fields. */
  children: ReactNode;
  onSubmit(): unknown;
  onCancel(): void;
  submitting: boolean;
  submitLabel: string;
  cancelLabel?: string;
  /** Why the form can't be saved now; takes the place of `footerExtra`. */
  submitDisabledReason?: string | null;
  footerExtra?: ReactNode;
}

/** Enter in a search among the form's choices means to find one, not to save. */
const keepSearching = (event: KeyboardEvent) => {
  if (event.key === 'Enter' && event.target instanceof HTMLInputElement && event.target.type === 'search')
    event.preventDefault();
};

/** The form that fills a drawer or a window: its fields scroll, its buttons stay in view. */
export function RecordForm({
  children,
  onSubmit,
  onCancel,
  submitting,
  submitLabel,
  cancelLabel = 'Vazgeç',
  submitDisabledReason,
  footerExtra,
}: Props) {
  const submit = (event: FormEvent) => {
    event.preventDefault();
    // A drawer opened from a form stands within that form's events.
    event.stopPropagation();
    onSubmit();
  };
  return (
    <form
      noValidate
      aria-busy={submitting}
      onSubmit={submit}
      onKeyDown={keepSearching}
      className="flex min-h-0 flex-1 flex-col"
    >
      <div data-pencere-govde className="grid min-h-0 flex-1 content-start gap-4 overflow-y-auto p-5">
        {children}
      </div>
      <footer data-pencere-alt className="flex items-center gap-3 border-t px-5 py-3">
        <div className="min-w-0 flex-1 text-muted text-xs">{submitDisabledReason || footerExtra}</div>
        <Button variant="outline" disabled={submitting} onClick={onCancel}>
          {cancelLabel}
        </Button>
        <Button type="submit" disabled={submitting || Boolean(submitDisabledReason)}>
          {submitting ? 'Kaydediliyor…' : submitLabel}
        </Button>
      </footer>
    </form>
  );
}
