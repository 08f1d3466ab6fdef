/*
 * Checks what the clipboard receives when a part of the page is selected, and that the browser's
 * search reaches list rows that aren't drawn. A helper selects the content of a node, hands
 * `copyCells` a made-up event and returns what was written. A mixed table comes first, then a long
 * list that is copied whole or refused, and last the search on such a list.
 */
import { screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { Figure } from '../figures/figure.tsx';
import { MoneyCell } from '../figures/money-cell.tsx';
import { renderInKit } from '../testing/kit-frame.tsx';
import { columnsOf } from './columns-of.tsx';
import { copyCells } from './copied-cells.ts';
import { DataTable } from './data-table.tsx';
import { idOf } from './row-actions.ts';
import { findInLists } from './undrawn-rows.ts';

/**
 * Null means that the copy was left to the browser. An empty record means that it was stopped and
 * nothing was written, as happens with too many rows; the tests rely on the difference.
 */
function copied(node: Node): Record<string, string> | null {
  const range = document.createRange();
  range.selectNodeContents(node);
  // `addRange` does nothing while the selection still holds a range, so the one from an earlier
  // call has to go first.
  getSelection()?.removeAllRanges();
  getSelection()?.addRange(range);
  const data: Record<string, string> = {};
  // Without `cancelable`, `preventDefault` would have no effect and each result would be null.
  const event = new Event('copy', { cancelable: true });
  Object.assign(event, {
    clipboardData: { setData: (type: string, text: string) => Object.assign(data, { [type]: text }) },
  });
  copyCells(event as ClipboardEvent);
  return event.defaultPrevented ? data : null;
}

test('copied cells reach a spreadsheet as cells, and lira as numbers', () => {
  // A figure's value is a decimal text in lira, while `MoneyCell` takes minor units: "-1500" is
  // expected as -1.500,00 and -4_000_000 as -40.000,00.
  const estimate = { value: '-1500', unit: 'para', status: 'tahmini', sources: [] } as const;
  const { container } = renderInKit(
    <section>
      <h2>Karşılaştırma</h2>
      <table>
        <tbody>
          <tr>
            <th colSpan={2}>Kalem</th>
            <th>2026</th>
          </tr>
          <tr>
            <td>
              <div>Dönem kârı − zararı</div>
            </td>
            <td>
              <MoneyCell minor={-4_000_000} />
            </td>
            <td>
              <Figure value={estimate} />
            </td>
          </tr>
          <tr>
            <td>Maliyet</td>
            <td>
              <i>~(1.500,00 ₺)</i>
            </td>
            <td>(1.500,00 ₺)</td>
          </tr>
          <tr>
            <td>Döviz</td>
            <td>
              <MoneyCell minor={-4000} currency="USD" />
            </td>
            <td>
              <MoneyCell minor={null} />
            </td>
          </tr>
        </tbody>
      </table>
    </section>,
  );
  // "Kalem" spans two columns and so brings a second tab, which keeps 2026 in the third. The
  // bracketed (1.500,00 ₺) turns into -1.500,00 with or without the estimate mark. The dollar
  // amount keeps its sign and its printed minus, and the missing amount leaves an empty cell
  // behind its tab.
  const rows = [
    'Kalem\t\t2026',
    'Dönem kârı − zararı\t-40.000,00\t-1.500,00',
    'Maliyet\t-1.500,00\t-1.500,00',
    'Döviz\t−40,00 $\t',
  ].join('\r\n');
  expect(copied(screen.getByRole('table'))?.['text/plain']).toBe(rows);
  const whole = copied(container);
  expect(whole?.['text/plain']).toBe(`Karşılaştırma\r\n${rows}`);
  // A header cell arrives as `td` too, since the copied table is built anew with `insertCell`.
  expect(whole?.['text/html']).toContain('<td colspan="2">Kalem</td>');
  expect(whole?.['text/html']).toContain('>-40.000,00</td>');
  // One cell alone, or text outside a table, isn't taken over.
  expect(copied(screen.getByText('Döviz'))).toBeNull();
  expect(copied(screen.getByRole('heading'))).toBeNull();
});

/**
 * The ids run from 880000, so the row at index 201 is "880201".
 */
const cheques = (count: number) => Array.from({ length: count }, (_, no) => ({ id: `${880_000 + no}` }));

// 260 rows and the header make 261 lines. 3001 rows are refused, so no text is written and none
// are counted.
test.each([
  [260, 261],
  [3001, 0],
])(
  'of a list of %i rows, which draws a part of them, all that are selected are copied or none',
  (count, lines) => {
    const list = (
      <DataTable
        data={cheques(count)}
        columns={[columnsOf<{ id: string }>().text('No', ({ id }) => id)]}
        getRowId={idOf}
      />
    );
    const { container } = renderInKit(list);
    // Makes sure that rows really are left undrawn; otherwise the count below would prove nothing
    // about them.
    expect(container.querySelectorAll('tbody tr').length).toBeLessThan(100);
    const data = copied(container.querySelector('table') ?? container);
    expect(data?.['text/plain']?.split('\r\n') ?? []).toHaveLength(lines);
    // The refused copy must be stopped as well, or the browser would copy just the rows that are
    // drawn.
    expect(data).not.toBeNull();
  },
);

test('the browser’s search meets every row of a list', () => {
  const list = (
    <DataTable
      data={cheques(260)}
      columns={[columnsOf<{ id: string }>().text('No', ({ id }) => id)]}
      getRowId={idOf}
    />
  );
  renderInKit(list);
  expect(screen.queryByText('880201')).toBeNull();
  findInLists(new KeyboardEvent('keydown', { key: 'f', ctrlKey: true }));
  // `getByText` throws when the row is missing, so this call is itself the check. It doesn't wait:
  // the rows must be there as soon as `findInLists` returns.
  screen.getByText('880201');
});
