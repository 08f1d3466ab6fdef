/*
 * Shows the ratios as a table with one row for each, which can be exported. Columns with an
 * accessor hand the table a plain text, and `cell` draws the link or badge over it. Figures are
 * formatted row by row in the unit of their ratio, so their columns have no accessor and give the
 * export its text separately.
 */
import type { DataColumn } from '#kit/table/columns.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import type { RatioCard } from '#shared/contracts/analiz/analiz-gorunum.ts';
import { RATIO_GROUP_LABELS } from '#shared/oran/definitions/definition.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { formatRatioChange, formatRatioValue } from '#shared/text/ratio-value.ts';
import { BandBadge } from '../frame/band-badge.tsx';
import { textExport } from '../frame/export-cells.ts';
import { useExportScope } from '../frame/export-scope.ts';
import { formatUnitValue } from '../frame/unit-format.ts';
import { OranAdi } from '../oran/oran-adi.tsx';
import { RatioValue } from './ratio-card.tsx';

/**
 * Widened to string keys, so that a group without a label can be looked up and falls back to its
 * own code.
 */
const GROUPS: Readonly<Record<string, string>> = RATIO_GROUP_LABELS;

/** Each row has a unit of its own, so these columns are written here and can't be sorted. */
const written = (id: string, header: string, text: (card: RatioCard) => string): DataColumn<RatioCard> => ({
  id,
  header,
  cell: text,
  meta: { align: 'right', exportValue: text },
});

/**
 * Built for a run, because the link in the name cell passes the run on to the ratio's information
 * window.
 */
const columnsOf = (runId: string): DataColumn<RatioCard>[] => [
  {
    id: 'oran',
    header: 'Oran',
    accessorFn: ({ name }) => name,
    cell: ({ code, name }) => (
      <OranAdi code={code} runId={runId}>
        {name}
      </OranAdi>
    ),
    meta: { alwaysShown: true },
  },
  { id: 'grup', header: 'Grup', accessorFn: ({ group }) => GROUPS[group] ?? group },
  {
    id: 'deger',
    header: 'Değer',
    cell: (card) => <RatioValue card={card} />,
    meta: {
      align: 'right',
      // Only the number inside the figure is replaced by its formatted text, and its other fields
      // go to `textExport` as they are. A null value stays null and isn't formatted.
      exportValue: ({ unit, value }) =>
        textExport({ ...value, value: value.value && formatRatioValue(unit, value.value) }),
    },
  },
  {
    id: 'bant',
    header: 'Bant',
    accessorFn: ({ bandLabel }) => bandLabel,
    // A ratio without a band gets the empty sign here, which the cards don't ask for.
    cell: ({ band, bandLabel }) => <BandBadge band={band} label={bandLabel} fallback={EMPTY_VALUE} />,
  },
  written('onceki', 'Önceki dönem', ({ unit, prevValue }) => formatUnitValue(unit, prevValue)),
  written('degisim', 'Değişim', ({ unit, change }) =>
    change ? formatRatioChange(unit, change) : EMPTY_VALUE,
  ),
];

/**
 * The code identifies a row, so it must not occur twice in `cards`.
 */
export function RatioTable({ cards, runId }: { cards: readonly RatioCard[]; runId: string }) {
  const scope = useExportScope();
  return (
    <DataTable
      caption="Oranlar"
      storageKey="analiz.oranlar"
      maxHeight="none"
      data={cards}
      columns={columnsOf(runId)}
      getRowId={({ code }) => code}
      {...scope}
    />
  );
}
