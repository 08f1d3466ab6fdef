import { screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { Figure } from '../figures/figure.tsx';
import { MoneyCell } from '../figures/money-cell.tsx';
import { renderInKit } from '../testing/kit-frame.tsx';
import { copyCells } from './copied-cells.ts';

function copied(node: Node): Record<string, string> | null {
  const range = document.createRange();
  range.selectNodeContents(node);
  getSelection()?.removeAllRanges();
  getSelection()?.addRange(range);
  const data: Record<string, string> = {};
  const event = new Event('copy', { cancelable: true });
  Object.assign(event, {
    clipboardData: { setData: (type: string, text: string) => Object.assign(data, { [type]: text }) },
  });
  copyCells(event as ClipboardEvent);
  return event.defaultPrevented ? data : null;
}

test('copied cells reach a spreadsheet as cells, and lira as numbers', () => {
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
  const rows = [
    'Kalem\t\t2026',
    'Dönem kârı − zararı\t-40.000,00\t-1.500,00',
    'Maliyet\t-1.500,00\t-1.500,00',
    'Döviz\t−40,00 $\t',
  ].join('\r\n');
  expect(copied(screen.getByRole('table'))?.['text/plain']).toBe(rows);
  const whole = copied(container);
  expect(whole?.['text/plain']).toBe(`Karşılaştırma\r\n${rows}`);
  expect(whole?.['text/html']).toContain('<td colspan="2">Kalem</td>');
  expect(whole?.['text/html']).toContain('>-40.000,00</td>');
  expect(copied(screen.getByText('Döviz'))).toBeNull();
  expect(copied(screen.getByRole('heading'))).toBeNull();
});
