import { TriangleAlertIcon } from 'lucide-react';
import { classes } from '../classes.ts';
import { Button } from '../primitives/button.tsx';
import { queryErrorText } from './error-text.ts';

interface Props {
  error: unknown;
  /** In the nominative, what was being loaded: "Şirket listesi". */
  what: string;
  onRetry?(): void;
  className?: string;
}

export function QueryErrorNotice({ error, what, onRetry, className }: Props) {
  const text = queryErrorText(error, what);
  if (!text) return null;
  return (
    <div
      role="alert"
      data-testid="sorgu-hatasi"
      className={classes(
        'flex items-center gap-3 rounded-md border border-warning/40 bg-warning-soft px-4 py-3',
        className,
      )}
    >
      <TriangleAlertIcon className="size-4 shrink-0 text-warning" aria-hidden />
      <p className="min-w-0 flex-1">{text}</p>
      {onRetry && (
        <Button variant="outline" size="sm" onClick={onRetry}>
          Yeniden dene
        </Button>
      )}
    </div>
  );
}
