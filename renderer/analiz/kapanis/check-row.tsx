/*
 * Lays out one check as a list item: title, status, message, optional extra content and basis on
 * the left, amounts on the right. It keeps no state and decides nothing; the caller picks the tone
 * and says whether the row is pointed at. As it renders an li, it belongs inside a list.
 */
import type { ReactNode } from 'react';
import { Figure } from '#kit/figures/figure.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import { PointedName } from '../frame/pointed-name.tsx';

interface Props {
  /**
   * Only these four texts are needed, so a caller can hand over a larger item whole, as the
   * closing checklist does.
   */
  check: { title: string; statusLabel: string; message: string; basis: string };
  tone: Tone;
  /**
   * Labels serve as React keys and must differ within a row. A null value shows EMPTY_VALUE, while
   * a figure of zero is still an object and is drawn as money.
   */
  amounts: readonly { label: string; value: FigureDto | null }[];
  /** A link has led to it. */
  pointed?: boolean;
  /** Stands between the finding and its basis. */
  children?: ReactNode;
}

/** One check of a list: what was found at the left, its amounts at the right. */
export function CheckRow({
  check: { title, statusLabel, message, basis },
  tone,
  amounts,
  pointed = false,
  children,
}: Props) {
  return (
    <li
      aria-label={title}
      className="grid grid-cols-[minmax(0,1fr)_14rem] gap-x-8 py-3 text-sm first:pt-0 last:pb-0 xl:grid-cols-[minmax(0,1fr)_20rem]"
    >
      <div className="grid content-start gap-1">
        <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
          <h3 className="font-semibold">
            <PointedName name={title} pointed={pointed} />
          </h3>
          <StatusBadge tone={tone} label={statusLabel} />
        </div>
        <p className="first-letter:uppercase">{message}</p>
        {children}
        <p className="text-muted text-xs">Dayanak: {basis}</p>
      </div>
      <dl className="grid content-start gap-2 text-right">
        {amounts.map(({ label, value }) => (
          <div key={label}>
            <dt className="text-muted text-xs">{label}</dt>
            <dd>{value ? <Figure value={value} format="money" /> : EMPTY_VALUE}</dd>
          </div>
        ))}
      </dl>
    </li>
  );
}
