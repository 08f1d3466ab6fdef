import { CircleCheckIcon, InfoIcon, OctagonAlertIcon, TriangleAlertIcon } from 'lucide-react';
import { classes } from '#kit/classes.ts';
import type { CheckDto, CheckSeverity } from '#shared/taninma/kontroller/check.ts';

const LOOK = {
  ERROR: { icon: OctagonAlertIcon, className: 'text-danger', label: 'Hata' },
  WARNING: { icon: TriangleAlertIcon, className: 'text-warning', label: 'Uyarı' },
  INFO: { icon: InfoIcon, className: 'text-info', label: 'Bilgi' },
} as const satisfies Record<CheckSeverity, unknown>;
const ORDER: readonly CheckSeverity[] = ['ERROR', 'WARNING', 'INFO'];

/** What the checks of a trial balance found, the gravest first; those that passed are only counted. */
export function CheckList({ checks }: { checks: readonly Omit<CheckDto, 'detail'>[] }) {
  const failed = checks
    .filter(({ passed }) => !passed)
    .sort((a, b) => ORDER.indexOf(a.severity) - ORDER.indexOf(b.severity));
  const passedCount = checks.length - failed.length;
  return (
    <ul aria-label="Kontroller" className="grid gap-2 text-sm">
      {failed.map(({ code, severity, message }) => {
        const { icon: Icon, className, label } = LOOK[severity];
        return (
          <li key={`${code} ${message}`} className="flex gap-2">
            <Icon role="img" aria-label={label} className={classes('mt-0.5 size-4 shrink-0', className)} />
            <span className="min-w-0">{message}</span>
          </li>
        );
      })}
      {passedCount > 0 && (
        <li className="flex gap-2 text-muted">
          <CircleCheckIcon aria-hidden className="mt-0.5 size-4 shrink-0 text-success" />
          {failed.length ? `Öbür ${passedCount} kontrol geçti.` : `${passedCount} kontrolün hepsi geçti.`}
        </li>
      )}
    </ul>
  );
}
