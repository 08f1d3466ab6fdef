/*
 * Draws the cross-check as a table whose rows and order come from the layout, not from the answer.
 * Each layout row is looked up in the overview by key, and one that isn't found gives no row.
 * Comparisons show both sides, the difference and a status, and can unfold the accounts behind the
 * accounting side. Single items have one amount, with a reason in place of the rest.
 */
import { ChevronDownIcon, ChevronRightIcon } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { Figure } from '#kit/figures/figure.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import type { CrossCheckOverview } from '#shared/contracts/kaynak/capraz.ts';
import { formatInteger } from '#shared/text/display.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import type { LinkedSource } from '../../../app/links/source-route.ts';
import { useOpenSource } from '../../../app/links/use-links.ts';
import { CAPRAZ_LAYOUTS, type CaprazLayout, itemKeysOf, rowsOf } from './layouts.ts';

type Item = CrossCheckOverview['items'][number];
type Comparison = CrossCheckOverview['comparisons'][number];

const CAPRAZ_STATUS_LABELS = { uyumlu: 'Uyumlu', farkli: 'Farklı', karsilastirilamadi: 'Karşılaştırılamadı' };
const TONES = { uyumlu: 'success', farkli: 'warning', karsilastirilamadi: 'neutral' } as const;
/**
 * Up to this many accounts a row starts unfolded: 5 are shown at once, 6 wait for the button.
 */
const OPEN_ACCOUNT_LIMIT = 5;

function Amount({ figure }: { figure: FigureDto }) {
  // The test goes by prefix, so it covers each table whose name begins that way. Such a source is
  // replaced by the bare `data_sources` target; any other, even one without a table, is passed on
  // as it is.
  const openSource = useOpenSource();
  // Here a trial balance is always one that a source gave.
  const open = (source: LinkedSource) =>
    openSource(source.table?.startsWith('trial_balance') ? { table: 'data_sources' } : source);
  return (
    <td className="whitespace-nowrap text-right">
      <Figure value={figure} currency="TRY" onOpenSource={open} />
    </td>
  );
}

/**
 * The dash is hidden from screen readers, which get the reason in its place; with a mouse the
 * title shows it.
 */
const NotCompared = ({ reason }: { reason: string }) => (
  <td className="text-right text-muted" title={reason}>
    <span aria-hidden>—</span>
    <span className="sr-only">{reason}</span>
  </td>
);

/**
 * The toggle's slot keeps its width when empty, so labels with and without a button line up.
 */
const ItemLabel = ({
  label,
  codes,
  toggle,
}: {
  label: string;
  codes: readonly string[];
  toggle?: ReactNode;
}) => (
  <th scope="row">
    <div className="flex gap-1">
      <span className="w-4 shrink-0 pt-0.5">{toggle}</span>
      <div className="min-w-28">
        {label}
        {codes.length > 0 && <div className="font-mono text-muted text-xs">Hesap: {codes.join(', ')}</div>}
      </div>
    </div>
  </th>
);

/**
 * Fills the same five columns as the row above it. Only the accounting column has an amount; the
 * next two say why they are blank. The code is the key, so it may not occur twice under one
 * comparison.
 */
const AccountRows = ({ accounts }: Pick<Item, 'accounts'>) =>
  accounts.map(({ code, name, reverse, balance }) => (
    <tr key={code} className="bg-sunken">
      <th scope="row">
        <div className="pl-5 text-xs">
          <span className="font-mono">{code}</span> {name}{' '}
          {reverse && (
            <StatusBadge
              tone="warning"
              label="Ters bakiye"
              description="Hesap olağan yönünün tersine bakiye veriyor; ayrıntı aşağıdaki uyarıdadır."
            />
          )}
        </div>
      </th>
      <Amount figure={balance} />
      <NotCompared reason="Muhasebe hesabı tek tek kayıtla eşleştirilmez; karşılaştırma üstteki toplam satırındadır." />
      <NotCompared reason="Hesap bazında fark hesaplanmaz." />
      <td />
    </tr>
  ));

/**
 * `accountCount` is how many accounts make up the total, `accounts` those that were sent. With 20
 * sent out of 35, the unfolded row ends with a line that gives both numbers.
 */
function ComparisonRow({
  comparison,
  codes,
  accounts,
  accountCount,
}: { comparison: Comparison } & Pick<Item, 'codes' | 'accounts' | 'accountCount'>) {
  const { label, accounting, recorded, diff, status, note } = comparison;
  // Read on the first render only: if a refresh brings more accounts, the row stays as the user
  // has it.
  const [open, setOpen] = useState(accounts.length <= OPEN_ACCOUNT_LIMIT);
  const Icon = open ? ChevronDownIcon : ChevronRightIcon;
  // False without accounts, which React renders as nothing. The label names what a press will do,
  // while `aria-expanded` tells the present state.
  const toggle = accounts.length > 0 && (
    <button
      type="button"
      aria-label={`${label} hesaplarını ${open ? 'gizle' : 'göster'}`}
      aria-expanded={open}
      onClick={() => setOpen(!open)}
    >
      <Icon aria-hidden className="size-4" />
    </button>
  );
  return (
    <>
      <tr className="align-top">
        <ItemLabel label={label} codes={codes} toggle={toggle} />
        <Amount figure={accounting} />
        <Amount figure={recorded} />
        <Amount figure={diff} />
        <td className="w-1/4">
          <StatusBadge label={CAPRAZ_STATUS_LABELS[status]} tone={TONES[status]} />
          <p className="mt-1 text-muted text-xs">{note}</p>
        </td>
      </tr>
      {open && <AccountRows accounts={accounts} />}
      {open && accountCount > accounts.length && (
        <tr className="bg-sunken">
          <td colSpan={5} className="text-muted text-xs">
            {`Bakiyesi en büyük ${formatInteger(accounts.length)} hesap listelendi; toplam ${formatInteger(accountCount)} hesabındır.`}
          </td>
        </tr>
      )}
    </>
  );
}

/**
 * A row that has no counterpart in the records: the reason stands in the last cell for reading and
 * in both blank cells as their explanation.
 */
const ItemRow = ({ item, reason }: { item: Item; reason: string }) => (
  <tr className="align-top">
    <ItemLabel label={item.label} codes={item.codes} />
    <Amount figure={item.total} />
    <NotCompared reason={reason} />
    <NotCompared reason={reason} />
    <td className="text-muted text-xs">{reason}</td>
  </tr>
);

export const CaprazTable = ({
  overview: { items, comparisons },
  layout,
}: {
  overview: CrossCheckOverview;
  layout: CaprazLayout;
}) => (
  <PlainTable
    caption="Muhasebe programına göre tutarlar ile Zevra kayıtlarının karşılaştırması"
    headers={['Kalem', 'Muhasebe programına göre', CAPRAZ_LAYOUTS[layout].recordedHeader, 'Fark', 'Not']}
    className="relative [&_th[scope=col]:not(:first-child,:last-child)]:text-right"
  >
    {rowsOf(layout).map((row) => {
      // Only item rows have this property, so the check also tells TypeScript which kind of row it
      // is.
      if ('item' in row) {
        const item = items.find(({ key }) => key === row.item);
        return item && <ItemRow key={item.key} item={item} reason={row.reason} />;
      }
      const comparison = comparisons.find(({ key }) => key === row.comparison);
      // A comparison may rest on several items: `loansFindeks` gathers `loansShort` and
      // `loansLong`, so its label lists the codes of both.
      const own = items.filter(({ key }) => itemKeysOf(row.comparison).includes(key));
      // Without the `accounts` flag the list is empty and the count below is 0, so the row gets
      // neither a button nor a closing line.
      const accounts = row.accounts ? own.flatMap((item) => item.accounts) : [];
      return (
        comparison && (
          <ComparisonRow
            key={comparison.key}
            comparison={comparison}
            codes={own.flatMap(({ codes }) => codes)}
            accounts={accounts}
            accountCount={row.accounts ? own.reduce((sum, item) => sum + item.accountCount, 0) : 0}
          />
        )
      );
    })}
  </PlainTable>
);
