/*
 * Shows a company's value of one ratio with its band, the previous period's value and the
 * numerator and denominator behind it. Everything comes from the one info object, and each part
 * appears only when its data exists. Below the figures stands either the scale or, when there is
 * neither a scale nor a current value, the reason why the value is missing.
 */
import type { ReactNode } from 'react';
import { Figure } from '#kit/figures/figure.tsx';
import type { RatioInfoDto } from '#shared/contracts/oran/oran-bilgi.ts';
import { BandBadge } from '../frame/band-badge.tsx';
import { formatUnitValue, ratioFormat } from '../frame/unit-format.ts';
import { missingText } from './info-text.ts';
import { RatioScale } from './ratio-scale.tsx';

/** The value in the run beside the one before, and the two sides that it is made of. */
export function CompanyValue({ info }: { info: RatioInfoDto }) {
  const { current, previous, context, unit, bands } = info;
  // The scale needs a run and at least one band. Without a run it is drawn beside the expected
  // ranges instead, so the window does not show it twice.
  const hasScale = context.runId !== null && bands.length > 0;
  // The list appears when either period has a value, so a previous value can stand alone. The
  // numerator is forced into the first column: without a previous entry it would otherwise slide
  // up beside the current value and break the pair with the denominator.
  return (
    <>
      {(current || previous) && (
        <dl className="grid grid-cols-2 gap-x-6 gap-y-3 rounded-md border bg-sunken p-3">
          {current && (
            <Entry label={context.periodLabel}>
              <Figure
                value={current.value}
                format={ratioFormat(unit)}
                align="left"
                className="font-semibold text-lg"
              />
              <BandBadge band={current.band} label={current.bandLabel} />
            </Entry>
          )}
          {previous && (
            <Entry
              label={`Önceki dönem: ${previous.periodLabel}${previous.band ? ' (kendi analizindeki bandıyla)' : ''}`}
            >
              <span className="text-lg tabular-nums">{formatUnitValue(unit, previous.value)}</span>
              <BandBadge band={previous.band} label={previous.bandLabel} />
              {previous.changeText && (
                <span className="text-muted text-sm">Değişim {previous.changeText}</span>
              )}
            </Entry>
          )}
          {current && (
            <>
              <Entry label={current.numerator.label} className="col-start-1">
                <Figure value={current.numerator.value} align="left" />
              </Entry>
              <Entry label={current.denominator.label}>
                <Figure value={current.denominator.value} align="left" />
              </Entry>
            </>
          )}
        </dl>
      )}
      {current?.value.note && <p className="text-muted text-xs">{current.value.note}</p>}
      {hasScale ? <RatioScale info={info} /> : !current && <p>{missingText(info)}</p>}
    </>
  );
}

/**
 * One label and its value in the grid. The wrapping row lets the badge and the change text move
 * under the figure when space is short.
 */
function Entry({
  label,
  className,
  children,
}: {
  label: ReactNode;
  className?: string;
  children: ReactNode;
}) {
  return (
    <div className={className}>
      <dt className="text-muted text-xs">{label}</dt>
      <dd className="flex flex-wrap items-center gap-x-2">{children}</dd>
    </div>
  );
}
