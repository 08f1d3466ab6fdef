/*
 * Drives DataTable as a user would, with clicks and keys, adding Pager and usePageOrder where a
 * list comes in pages. Sorting, hidden columns, focus and row actions are read back from the drawn
 * table; exports are read from the calls that reach a mocked dispatch, which connectPage has to
 * receive before the click. The last tests call rawCell, exportCompanyIds and columnsToFold
 * directly. The tests share the same loans and columns, so none of them may change these in place.
 */
import { screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { useEffect, useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { connectPage } from '../../app/testing/bridge.ts';
import { StatusBadge } from '../page/status-badge.tsx';
import { renderInKit } from '../testing/kit-frame.tsx';
import type { DataColumn } from './columns.ts';
import { DataTable } from './data-table.tsx';
import { Pager } from './pager.tsx';
import { usePageOrder } from './sorting.ts';
import { exportCompanyIds, rawCell } from './table-export.ts';
import { columnsToFold } from './use-fitting-columns.ts';

interface Loan {
  id: string;
  bank: string;
  minor: number | null;
}

/**
 * The order is neither alphabetical nor by amount, so a sort and a return to the given order can
 * be told apart. Çankaya has no amount, and its first letter sorts after Z by plain character
 * code, so it also tests the collation.
 */
const LOANS: Loan[] = [
  { id: '1', bank: 'Ziraat', minor: 500 },
  { id: '2', bank: 'Çankaya', minor: null },
  { id: '3', bank: 'Deniz', minor: 20000 },
];
/**
 * The first two columns have an accessorFn and can be sorted; "not" has only a drawn cell, and
 * "gizli" is kept out of exports.
 */
const COLUMNS: DataColumn<Loan>[] = [
  { id: 'banka', header: 'Banka', accessorFn: ({ bank }) => bank, cell: ({ bank }) => `${bank} Bankası` },
  {
    id: 'tutar',
    header: 'Tutar',
    accessorFn: ({ minor }) => minor,
    meta: { align: 'right', exportType: 'para', exportCurrency: 'TRY' },
  },
  { id: 'not', header: 'Not', cell: ({ minor }) => (minor ? <StatusBadge band="iyi" /> : '—') },
  { id: 'gizli', header: 'Gizli', cell: () => 'x', meta: { exportable: false } },
];

// A table with a storageKey remembers its columns here, so without this one test would hide
// columns in the next.
beforeEach(() => localStorage.clear());

const user = userEvent.setup();
/**
 * Drops the heading row and reads the first cell of the others, so it needs the bank column in
 * front and a table without a footer row.
 */
const banks = () =>
  screen
    .getAllByRole('row')
    .slice(1)
    .map((row) => row.querySelector('td')?.textContent);

test('a heading sorts up, down and back; rows without a value stay last', async () => {
  renderInKit(<DataTable data={LOANS} columns={COLUMNS.slice(0, 2)} getRowId={({ id }) => id} />);
  await user.click(screen.getByRole('button', { name: 'Banka' }));
  expect(banks()).toEqual(['Çankaya Bankası', 'Deniz Bankası', 'Ziraat Bankası']);
  // Another column starts upwards again, whatever the direction of the one before: 500, 20000,
  // then the loan without an amount.
  await user.click(screen.getByRole('button', { name: 'Tutar' }));
  expect(banks()).toEqual(['Ziraat Bankası', 'Deniz Bankası', 'Çankaya Bankası']);
  // Downwards gives 20000, 500 and still the empty one last, which simply reversing the upward
  // order would get wrong.
  await user.click(screen.getByRole('button', { name: 'Tutar' }));
  expect(banks()).toEqual(['Deniz Bankası', 'Ziraat Bankası', 'Çankaya Bankası']);
  expect(screen.getByRole('columnheader', { name: 'Tutar' }).getAttribute('aria-sort')).toBe('descending');
  // The third click on the same heading makes nextSort return null, and sortRows then hands back
  // the rows as they came.
  await user.click(screen.getByRole('button', { name: 'Tutar' }));
  expect(banks()).toEqual(LOANS.map(({ bank }) => `${bank} Bankası`));
});

test('a column put away that the table no longer has keeps none of the others in place', async () => {
  // No column has the id "eski". Were it counted as a hidden one, 2 − 1 = 1 column would seem to
  // be left and Tutar could not be put away.
  localStorage.setItem('zv.tablo.banka.krediler', '["eski"]');
  renderInKit(
    <DataTable
      data={LOANS}
      columns={COLUMNS.slice(0, 2)}
      getRowId={({ id }) => id}
      storageKey="banka.krediler"
    />,
  );
  await user.click(screen.getByRole('button', { name: 'Sütunlar' }));
  await user.click(screen.getByRole('menuitemcheckbox', { name: 'Tutar' }));
  // With hidden: true the query also finds headings outside the accessibility tree, so an open
  // menu can't make a heading that is still drawn look gone.
  expect(screen.queryByRole('columnheader', { name: 'Tutar', hidden: true })).toBeNull();
  // Banka is now the only column in sight, so its entry is switched off and the table can't lose
  // its last column.
  expect(screen.getByRole('menuitemcheckbox', { name: 'Banka' }).getAttribute('aria-disabled')).toBe('true');
});

test('a list that is still empty while it loads is not called empty', () => {
  renderInKit(
    <DataTable data={[]} loading columns={COLUMNS} getRowId={() => ''} emptyState={<p>Henüz kredi yok</p>} />,
  );
  expect(screen.queryByText('Henüz kredi yok')).toBeNull();
  expect(screen.getByRole('table')).toBeTruthy();
});

function LoanPage({ onOrder }: { onOrder(order: unknown): void }) {
  const { order, pageOrder } = usePageOrder({ tutar: 'minor' });
  // While a sort is set, usePageOrder builds a new order object on each render, so this can report
  // the same order more than once. The test therefore looks only at the last call.
  useEffect(() => onOrder(order), [order, onOrder]);
  const columns = COLUMNS.slice(0, 2);
  return (
    <>
      <DataTable data={LOANS} columns={columns} getRowId={({ id }) => id} pageOrder={pageOrder} />
      <Pager offset={100} shown={3} total={5000} pageSize={100} onOffset={() => {}} />
    </>
  );
}

test('by a column that the program knows the whole list is sorted, by others the page', async () => {
  const onOrder = vi.fn();
  renderInKit(<LoanPage onOrder={onOrder} />);
  await user.click(screen.getByRole('button', { name: 'Tutar' }));
  expect(onOrder).toHaveBeenLastCalledWith({ by: 'minor', descending: false });
  // The rows stay as given although Tutar is sorted: ordering all pages is left to whoever
  // supplies the data, and here that is fixed.
  expect(banks()).toEqual(LOANS.map(({ bank }) => `${bank} Bankası`));
  // The same condition on a heading that Pager uses in its CSS class to reveal the note that only
  // this page is sorted.
  const note = () => document.querySelector('th[aria-sort]:not([data-whole])');
  expect(note()).toBeNull();
  await user.click(screen.getByRole('button', { name: 'Banka' }));
  // "banka" isn't among the columns given to usePageOrder, so the order falls back to null and the
  // table sorts its own three rows.
  expect(onOrder).toHaveBeenLastCalledWith(null);
  expect(banks()).toEqual(['Çankaya Bankası', 'Deniz Bankası', 'Ziraat Bankası']);
  expect(note()).toBeTruthy();
});

test('the arrow keys move between rows and Enter opens one, but not from a control within it', async () => {
  const open = vi.fn();
  const archive = vi.fn();
  const reason = 'Önce taksitleri kapatın.';
  renderInKit(
    <DataTable
      data={LOANS}
      columns={COLUMNS.slice(0, 1)}
      getRowId={({ id }) => id}
      onRowOpen={open}
      rowActions={() => [
        { label: 'Arşivle', onSelect: archive },
        { label: 'Sil', onSelect: archive, disabledReason: reason },
      ]}
    />,
  );
  // Index 0 is the heading row, so this is the first loan.
  screen.getAllByRole('row')[1]?.focus();
  await user.keyboard('{ArrowUp}{ArrowDown}{ArrowDown}{ArrowDown}{Enter}');
  expect(open.mock.calls).toEqual([[LOANS[2]]]);

  // Tab goes from the focused row to its menu button. Enter there opens the menu, and the row must
  // not take the same key as a wish to open the loan.
  await user.tab();
  await user.keyboard('{Enter}');
  // The reason is drawn inside the item below its label, so it is part of the accessible name.
  expect(screen.getByRole('menuitem', { name: `Sil ${reason}` }).getAttribute('aria-disabled')).toBe('true');
  await user.click(screen.getByRole('menuitem', { name: 'Arşivle' }));
  expect(archive.mock.calls).toEqual([[LOANS[2]]]);
  expect(open).toHaveBeenCalledTimes(1);
});

test('the export holds what the table shows', async () => {
  const dispatch = vi.fn(async (name: string) => ({
    ok: true as const,
    data: name === 'rapor.preview' ? { title: 'Tablo', html: [] } : { status: 'iptal' },
  }));
  connectPage(dispatch);
  renderInKit(
    <DataTable
      data={LOANS.slice(0, 2)}
      columns={COLUMNS}
      getRowId={({ id }) => id}
      storageKey="banka.kredi"
    />,
    { modules: ['rapor'] },
  );
  await user.click(screen.getByRole('button', { name: 'PDF olarak dışa aktar' }));
  await user.click(await screen.findByRole('button', { name: 'Excel dosyasını kaydet' }));
  // Text comes from the drawn cells, as in "Ziraat Bankası" and the badge's "İyi", while the
  // amount stays the raw 500. A lone dash becomes null, "gizli" is missing, and the title is the
  // fallback used without exportTitle or caption.
  const report = {
    title: 'Tablo',
    source: 'banka.kredi',
    columns: [
      { key: 'banka', label: 'Banka', type: 'metin' },
      { key: 'tutar', label: 'Tutar', type: 'para', currency: 'TRY' },
      { key: 'not', label: 'Not', type: 'metin' },
    ],
    rows: [
      { banka: 'Ziraat Bankası', tutar: 500, not: 'İyi' },
      { banka: 'Çankaya Bankası', tutar: null, not: null },
    ],
  };
  expect(dispatch.mock.calls).toEqual([
    ['rapor.preview', { tur: 'tablo', ...report, tam: false }, undefined],
    ['rapor.exportTable', { ...report, format: 'xlsx', openAfter: true }, undefined],
  ]);
});

test('the export of a page holds the rows of all pages', async () => {
  const dispatch = vi.fn(async () => ({ ok: true as const, data: { title: 'Tablo', html: [] } }));
  connectPage(dispatch);
  const table = { columns: COLUMNS, getRowId: ({ id }: Loan) => id, allRows: async () => LOANS };
  renderInKit(<DataTable {...table} data={LOANS.slice(0, 1)} />, { modules: ['rapor'] });
  await user.click(screen.getByRole('button', { name: 'PDF olarak dışa aktar' }));
  // Rows from allRows aren't the ones on the screen, so the bank is exported as its accessor gives
  // it, without the "Bankası" that the cell adds.
  const rows = LOANS.map(({ bank, minor }) => expect.objectContaining({ banka: bank, tutar: minor }));
  await vi.waitFor(() =>
    expect(dispatch).toHaveBeenCalledWith('rapor.preview', expect.objectContaining({ rows }), undefined),
  );
});

/** Whose rows an action takes away. */
function ClosingLoans() {
  const [loans, setLoans] = useState(LOANS);
  const remove = ({ id }: Loan) => setLoans(loans.filter((loan) => loan.id !== id));
  return (
    <DataTable
      data={loans}
      columns={COLUMNS}
      getRowId={({ id }) => id}
      rowActions={() => [{ label: 'Kapat', onSelect: remove }]}
    />
  );
}

// Removing the second of three rows puts Deniz in its place. Removing the second again leaves only
// Ziraat, so the focus falls back to the last row there is.
test('the row in the place of one that an action took away has the focus', async () => {
  renderInKit(<ClosingLoans />);
  const left = ['Deniz Bankası', 'Ziraat Bankası'];
  for (const bank of left) {
    const buttons = screen.getAllByRole('button', { name: 'Satır eylemleri' });
    buttons[1]?.focus();
    await user.keyboard('{Enter}');
    await user.click(await screen.findByRole('menuitem', { name: 'Kapat' }));
    await vi.waitFor(() => expect(document.activeElement?.querySelector('td')?.textContent).toBe(bank));
  }
});

test('the export of one page tells which rows it holds', async () => {
  const dispatch = vi.fn(async () => ({ ok: true as const, data: { title: 'Tablo', html: [] } }));
  connectPage(dispatch);
  renderInKit(
    <>
      <DataTable columns={COLUMNS} getRowId={({ id }) => id} data={LOANS} exportScope="Ada" />
      <Pager offset={100} shown={LOANS.length} total={5000} pageSize={100} unit="kredi" onOffset={vi.fn()} />
    </>,
    { modules: ['rapor'] },
  );
  await user.click(screen.getByRole('button', { name: 'PDF olarak dışa aktar' }));
  // For three loans this is "Ada · 101–103 / 5.000 kredi": the given scope, then the range that
  // Pager puts on its element right after the table.
  const scope = `Ada · 101–${100 + LOANS.length} / 5.000 kredi`;
  await vi.waitFor(() =>
    expect(dispatch).toHaveBeenCalledWith('rapor.preview', expect.objectContaining({ scope }), undefined),
  );
});

test('only plain values and real company ids leave the window', () => {
  // NaN and objects have no plain form and become null, a bigint becomes its digits, a date its
  // ISO text, and false must stay false instead of counting as empty.
  expect([Number.NaN, 12n, new Date(0), { a: 1 }, false].map(rawCell)).toEqual([
    null,
    '12',
    '1970-01-01T00:00:00.000Z',
    null,
    false,
  ]);
  const [first, second] = ['01ARZ3NDEKTSV4RRFFQ69G5FAV', '01BX5ZZKBKACTAV9WEVGEMMVRZ'];
  const rows = ['ada', second, first, second].map((companyId) => ({ companyId }));
  // "ada" isn't accepted as an id, the repeated one counts once, and the order is that of first
  // appearance.
  expect(exportCompanyIds(rows, undefined)).toEqual([second, first]);
  // A list given by the caller wins over the ids found in the rows.
  expect(exportCompanyIds(rows, [first])).toEqual([first]);
  // Rows without any id give undefined, not an empty list, and rows that aren't objects do no
  // harm.
  expect(exportCompanyIds([null, 1], undefined)).toBeUndefined();
});

test.each([
  [90, ['e']],
  [150, ['e', 'd']],
  [250, ['e', 'd']],
])('for %i pixels the last plain texts give way, never a figure or the first columns', (excess, folded) => {
  // Each column is 100 pixels wide: e alone covers 90, and 150 takes d as well. For 250 the answer
  // stays the same, because f is right-aligned and a to c are kept.
  const columns = [...'abcdef'].map(
    (id): DataColumn<Loan> => ({ id, header: id, meta: { align: id === 'f' ? 'right' : 'left' } }),
  );
  expect(columnsToFold(columns, [100, 100, 100, 100, 100, 100], excess)).toEqual(folded);
});
