/*
 * Shows the indirect cash flow by turning its lines into formal rows, so that the table of the
 * other statements can draw them. Below the table come the reconciliation with the balance sheet
 * and the comments.
 */
import { Notice } from '#kit/fields/notice.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import type { StatementsView } from '#shared/contracts/analiz/analiz-gorunum.ts';
import type { FormalRowDto } from '#shared/contracts/analiz/analiz-resmi.ts';
import { ResmiTablo } from './formal-table.tsx';
import type { StatementPrefs } from './preferences.ts';

type Cashflow = StatementsView['cashflow'];

/**
 * Totals become `aratoplam` on purpose of layout: ResmiTablo takes a closing `toplam` row out of
 * the list and makes it stick to the bottom edge, while these stay in their place.
 */
const KINDS = { BASLIK: 'bolum', KALEM: 'kalem', TOPLAM: 'aratoplam' } as const;

/**
 * Serves directly as a map callback, so the position becomes the key; that holds while lines
 * aren't reordered between renders. A heading sets `header`, which leaves its amount cell empty,
 * and an item is indented one step. `deduction` is false, so outflows go through Figure instead of
 * being put in parentheses.
 */
const rowOf = ({ kind, label, current }: Cashflow['lines'][number], index: number): FormalRowDto => ({
  key: String(index),
  code: '',
  label,
  kind: KINDS[kind],
  depth: kind === 'KALEM' ? 1 : 0,
  deduction: false,
  main: true,
  header: kind === 'BASLIK',
  bridge: null,
  parentKey: null,
  current,
  previous: null,
  // The amount tells it.
  note: null,
});

interface Props {
  cashflow: Cashflow;
  currentLabel: string;
  prefs: StatementPrefs;
}

/** From the result of the period to the change of its cash. */
export function DolayliNakitAkim({ cashflow, currentLabel, prefs }: Props) {
  // `available` governs only the notice. The table, the reconciliation and the comments depend on
  // there being lines, so a reason and a partial table can appear together, and with no lines all
  // three are left out.
  const { available, reason, lines, comments, reconciliation } = cashflow;
  return (
    <div className="grid max-w-4xl gap-3">
      {!available && reason && <Notice tone="warning">{reason}</Notice>}
      {lines.length > 0 && (
        <>
          <ResmiTablo
            caption="Nakit akım tablosu (dolaylı yöntem)"
            rows={lines.map(rowOf)}
            currentLabel={currentLabel}
            prefs={prefs}
          />
          <dl className="flex flex-wrap gap-x-8 gap-y-1 text-sm">
            <Reconciled label="Bilançodaki nakit değişimi" figure={reconciliation.balanceChange} />
            <Reconciled label="Tablo ile farkı" figure={reconciliation.difference} />
          </dl>
          <ul className="grid list-disc gap-1 pl-5 text-muted text-sm">
            {comments.map(eachText((comment, key) => <li key={key}>{comment}</li>))}
          </ul>
        </>
      )}
    </div>
  );
}

/**
 * The amount is aligned left to stay next to its label rather than at the far edge as in the
 * table.
 */
function Reconciled({ label, figure }: { label: string; figure: Cashflow['reconciliation']['difference'] }) {
  return (
    <div className="flex items-baseline gap-2">
      <dt className="text-muted">{label}</dt>
      <dd>
        <Figure value={figure} format="money" align="left" />
      </dd>
    </div>
  );
}
