/*
 * Feeds small payrolls as rows of text cells through prepareBookSheets, detectBookImportLayout and
 * parseBookImportRows, so that preparing, finding the headings and reading the entries are tested
 * in one go. The first test stacks three months on a sheet, in three layouts. The second gives two
 * months that tell their cost in different columns, once on a single sheet and once on two. The
 * figures are one worker's: 40.000,00 gross costs 48.700,00 in whichever layout.
 */
import { expect, test } from 'vitest';
import { detectBookImportLayout } from '../headings/layout.ts';
import { parseBookImportRows } from '../parse-rows.ts';
import { prepareBookSheets } from '../prepare.ts';

const PERIOD = { startDate: '2026-01-01', endDate: '2026-12-31', today: '2027-01-07' };
const HEADINGS = 'Ad Soyad;Brüt Ücret;SGK İşçi;İşsizlik İşçi;Gelir Vergisi;Damga Vergisi;Net';
const WAGE = 'Ali Can;40.000,00;5.600,00;400,00;888,68;52,90;33.058,42';
const SLIP =
  'Adı Soyadı;Ali Can\nBrüt Ücret;40.000,00;SGK İşçi;5.600,00\nNet Ödenen;33.058,42\nToplam Maliyet;48.700,00';

test.each([
  ['with the cost below each', `${HEADINGS}\n${WAGE}\nToplam maliyet;48.700,00\n\n`, ''],
  ['under one row of headings', `${WAGE};48.700,00\n`, `${HEADINGS};Toplam Maliyet\n`],
  ['as slips', `${SLIP}\n`, ''],
])('payrolls below each other count in the month of their own titles: %s', (_, payroll, above) => {
  const list = `${above}KASIM 2026 BORDROSU\n${payroll}Dönem: 12/2026\n${payroll}OCAK 2027 BORDROSU\n${payroll}`;
  const given = list.split('\n').map((line) => line.split(';'));
  const rows = prepareBookSheets([{ name: '', rows: given }], PERIOD)[0]?.rows ?? [];
  const { headerRow = 0, mapping = {} } = detectBookImportLayout(rows) ?? {};
  const rules = { headerRow, mapping, defaultKind: 'gider', bookType: 'isletme', given, ...PERIOD } as const;
  const costs: Record<string, number> = {};
  for (const { entryDate, amountMinor } of parseBookImportRows(rows, rules).entries)
    costs[entryDate] = (costs[entryDate] ?? 0) + amountMinor / 100;
  // January 2027 lies past the end of PERIOD, so its 48.700 must not show up; a month read twice
  // would give 97.400 under its date.
  expect(costs).toEqual({ '2026-11-30': 48_700, '2026-12-31': 48_700 });
});

/**
 * No column has the cost here, so it must be added up: 40.000 + 8.700 + 800 − 800 of support =
 * 48.700.
 */
const SHARES = `${HEADINGS};SGK İşveren;İşsizlik İşveren;Teşvik\n${WAGE};8.700,00;800,00;800,00`;
const COST_BELOW = `${HEADINGS}\n${WAGE}\nToplam maliyet;48.700,00`;
const SHORT = 'Personel;Brüt;Net;Maliyet\nAli Can;40.000,00;33.058,42;48.700,00';

test.each([
  [SHARES, SHORT],
  [SHORT, COST_BELOW],
  [COST_BELOW, `${HEADINGS};Ödenecek SGK\n${WAGE};14.700,00`],
])(
  'months that tell their cost in other columns each count the same, on one sheet or on their own',
  (...payrolls) => {
    const months = payrolls.map((payroll, at) => ({
      name: ['Kasım', 'Aralık'][at] ?? '',
      rows: `${['KASIM', 'ARALIK'][at]} 2026 BORDROSU\n${payroll}`.split('\n').map((line) => line.split(';')),
    }));
    const [one, ...others] = [[{ name: '', rows: months.flatMap(({ rows }) => rows) }], months].map(
      (sheets) => {
        const rows = prepareBookSheets(sheets, PERIOD).at(-1)?.rows ?? [];
        const { headerRow = 0, mapping = {} } = detectBookImportLayout(rows) ?? {};
        const rules = { headerRow, mapping, defaultKind: 'gider', bookType: 'isletme', ...PERIOD } as const;
        const { entries, doubts } = parseBookImportRows(rows, rules);
        // Doubts are put behind the entries, so a month that is read correctly but raises a doubt
        // fails too.
        return [
          ...entries.map(({ entryDate, amountMinor }) => `${entryDate} ${amountMinor / 100}`),
          ...doubts,
        ];
      },
    );
    expect(one).toEqual(['2026-11-30 48700', '2026-12-31 48700']);
    expect(others).toEqual([one]);
  },
);
