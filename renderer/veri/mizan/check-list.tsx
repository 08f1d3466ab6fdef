/*
 * Splits a list of checks into those worth reading and those that merely passed. `hasNews` makes
 * the split and is asked again for each row, so the list a check lands in and the icon it gets
 * agree. Both groups are drawn by the same Checks component, and an empty group leaves no trace.
 */
import { CircleCheckIcon, InfoIcon, OctagonAlertIcon, TriangleAlertIcon } from 'lucide-react';
import { classes } from '#kit/classes.ts';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import type { CheckDto, CheckSeverity } from '#shared/belge/taninma/kontroller/check.ts';

type Check = Omit<CheckDto, 'detail'>;

/**
 * `satisfies` demands a look for each severity yet keeps the exact icon and class types.
 */
const LOOK = {
  ERROR: { icon: OctagonAlertIcon, className: 'text-danger', label: 'Hata' },
  WARNING: { icon: TriangleAlertIcon, className: 'text-warning', label: 'Uyarı' },
  INFO: { icon: InfoIcon, className: 'text-info', label: 'Bilgi' },
} as const satisfies Record<CheckSeverity, unknown>;
const PASSED = { icon: CircleCheckIcon, className: 'text-success', label: 'Geçti' };
const ORDER: readonly CheckSeverity[] = ['ERROR', 'WARNING', 'INFO'];

/** Information never fails, yet it tells which rows were left out. */
const hasNews = ({ passed, severity }: Check) => !passed || severity === 'INFO';

/** What the checks of a trial balance found, the gravest first; those that passed stay folded. */
export function CheckList({ checks }: { checks: readonly Check[] }) {
  // Goes through the list once per severity, so the given order survives within a severity. A
  // failed WARNING, a passed INFO and a failed ERROR come out as ERROR, WARNING, INFO.
  const news = ORDER.flatMap((wanted) =>
    checks.filter((check) => check.severity === wanted && hasNews(check)),
  );
  // The exact complement of `news`: no check is lost or shown twice.
  const passed = checks.filter((check) => !hasNews(check));
  return (
    <div className="grid gap-2">
      {news.length > 0 && <Checks label="Kontroller" checks={news} />}
      {passed.length > 0 && (
        <Ayrinti
          baslik={
            checks.every((check) => check.passed)
              ? `${passed.length} kontrolün hepsi geçti`
              : `Öbür ${passed.length} kontrol geçti`
          }
        >
          <Checks label="Geçen kontroller" checks={passed} />
        </Ayrinti>
      )}
    </div>
  );
}

function Checks({ label, checks }: { label: string; checks: readonly Check[] }) {
  return (
    <ul aria-label={label} className="grid gap-2 text-sm">
      {checks.map((check) => {
        // A passed INFO keeps its information look, because it counts as news; other passed checks
        // get the green tick.
        const { icon: Icon, className, label: verdict } = hasNews(check) ? LOOK[check.severity] : PASSED;
        return (
          <li key={`${check.code} ${check.message}`} className="flex gap-2">
            <Icon role="img" aria-label={verdict} className={classes('mt-0.5 size-4 shrink-0', className)} />
            <span className="wrap-anywhere min-w-0">{check.message}</span>
          </li>
        );
      })}
    </ul>
  );
}
