import { classes } from '#kit/classes.ts';
import type { FormalRowDto } from '#shared/contracts/analiz/analiz-resmi.ts';
import { OfComparedRun } from '../frame/statement-trace.tsx';
import { ResmiTutar, RowNote } from './formal-amount.tsx';
import type { StatementPrefs } from './preferences.ts';
import { gorunenSatirlar } from './visible-rows.ts';

interface Props {
  caption: string;
  rows: readonly FormalRowDto[];
  /** What the item column is called: the side of a balance sheet. */
  heading?: string;
  currentLabel: string;
  /** Without one there is no second column. */
  previousLabel?: string;
  prefs: Pick<StatementPrefs, 'altHesaplar' | 'sifirGizle'>;
}

/** The screen's scroll area keeps its padding free of what sticks; the head and the total go to its very edge. */
const HEAD = 'sticky top-(--sticky-edge,0px) z-10 h-9 border-b bg-sunken px-3 font-medium text-muted text-xs';

const ROW_LOOK: Readonly<Record<FormalRowDto['kind'], string>> = {
  bolum: 'font-semibold [&>*]:bg-sunken/60',
  grup: '',
  aratoplam: 'font-semibold [&>*]:border-t [&>*]:border-t-field-border/50',
  toplam: 'font-semibold [&>*]:sticky [&>*]:bottom-(--sticky-edge,0px) [&>*]:border-t [&>*]:bg-sunken',
  kalem: '',
  hesap: 'text-muted text-[0.8125rem]',
};

const DEPTH_INDENT_PX = 16;

/** A statement in its published form: every amount opens the accounts behind it. */
export function ResmiTablo({ caption, rows, heading = 'Kalem', currentLabel, previousLabel, prefs }: Props) {
  const visible = gorunenSatirlar(rows, prefs);
  const items = visible.slice(0, visible.at(-1)?.kind === 'toplam' ? -1 : undefined);
  const totals = visible.slice(items.length);
  const drawn = (row: FormalRowDto) => (
    <Row key={row.key} row={row} hasPrevious={previousLabel !== undefined} />
  );
  return (
    // Clipped without being a scroll area of its own: head and total stay in sight while the screen scrolls.
    <div className="overflow-clip rounded-lg border bg-surface">
      <table className="h-full w-full border-separate border-spacing-0 text-sm">
        <caption className="sr-only">{caption}</caption>
        <thead>
          <tr>
            <th scope="col" className={classes(HEAD, 'text-left')}>
              {heading}
            </th>
            <th scope="col" className={classes(HEAD, 'text-right')}>
              {currentLabel}
            </th>
            {previousLabel !== undefined && (
              <th scope="col" className={classes(HEAD, 'text-right')}>
                {previousLabel}
              </th>
            )}
          </tr>
        </thead>
        <tbody>
          {items.map(drawn)}
          {/* Takes what the table beside this one is longer, so that both totals stand on one line. */}
          <tr aria-hidden className="h-full" />
          {totals.map(drawn)}
        </tbody>
      </table>
    </div>
  );
}

const AMOUNT = 'whitespace-nowrap px-3 py-1 text-right align-top tabular-nums';

function Row({ row, hasPrevious }: { row: FormalRowDto; hasPrevious: boolean }) {
  const { code, label, kind, depth, deduction, header, note, current, previous } = row;
  return (
    <tr className={classes('hover:[&>*]:bg-hover', ROW_LOOK[kind], header && 'font-semibold')}>
      <th scope="row" className="px-3 py-1 text-left [font-weight:inherit]">
        <span className="flex gap-2" style={{ paddingLeft: depth * DEPTH_INDENT_PX }}>
          {code && (
            <span
              className={classes(
                'shrink-0 text-muted tabular-nums',
                kind === 'hesap' ? 'min-w-8' : 'min-w-5',
              )}
            >
              {code}
            </span>
          )}
          <span className="min-w-0">
            {label}
            {note && <RowNote note={note} />}
          </span>
        </span>
      </th>
      <td className={AMOUNT}>{!header && <ResmiTutar figure={current} deduction={deduction} />}</td>
      {hasPrevious && (
        <td className={AMOUNT}>
          {!header && (
            <OfComparedRun>
              <ResmiTutar figure={previous} deduction={deduction} />
            </OfComparedRun>
          )}
        </td>
      )}
    </tr>
  );
}
