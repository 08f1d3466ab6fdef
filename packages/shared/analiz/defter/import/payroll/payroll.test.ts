import { expect, test } from 'vitest';
import { detectBookImportLayout } from '../headings/layout.ts';
import { parseBookImportRows } from '../parse-rows.ts';
import { prepareBookSheets } from '../prepare.ts';

const PERIOD = { startDate: '2026-01-01', endDate: '2026-12-31', today: '2026-11-07' };

/** What a month's payroll costs its employer, and the tax that he withheld. */
function read(list: string) {
  const rows = `Ekim 2026 Ücret Bordrosu\n${list}`.split('\n').map((line) => line.split(';'));
  const [sheet] = prepareBookSheets([{ name: '', rows }], PERIOD);
  const prepared = sheet?.rows ?? [];
  const { headerRow = 0, mapping = {} } = detectBookImportLayout(prepared) ?? {};
  const { entries, doubts, questions } = parseBookImportRows(prepared, {
    headerRow,
    mapping,
    defaultKind: 'gider',
    bookType: 'isletme',
    given: rows,
    ...PERIOD,
  });
  const sumOf = (field: 'amountMinor' | 'withholdingMinor') =>
    entries.reduce((sum, entry) => sum + entry[field], 0) / 100;
  return {
    workers: entries.length,
    cost: sumOf('amountMinor'),
    tax: sumOf('withholdingMinor'),
    asked: [...doubts, ...questions.map(({ found }) => found)],
  };
}

const LEAST_WAGE = '33.030,00;4.624,20;330,30;0,00;0,00;28.075,50;7.184,03;660,60;40.874,63';

test.each([
  ['Sicil No;Adı Soyadı', ['001;Ali Er', '002;Ece Su', '003;Can Al']],
  ['Sicil No', ['001', '002', '003']],
  ['Sicil No;Adı Soyadı', ['001;Ali Er', '002;Ece Su', '003;Can Al', ';3 kişi']],
])('workers with equal wages are no sums of each other: %s, %s', (people, names) => {
  const headings =
    'Brüt Ücret;SGK İşçi;İşsizlik İşçi;Gelir Vergisi;Damga Vergisi;Net Ücret;SGK İşveren;İşsizlik İşveren;Toplam Maliyet';
  const last = '99.090,00;13.872,60;990,90;0,00;0,00;84.226,50;21.552,09;1.981,80;122.623,89';
  const rows = names.map((name) => `${name};${name.startsWith(';') ? last : LEAST_WAGE}`);
  expect(read([`${people};${headings}`, ...rows].join('\n'))).toMatchObject({ workers: 3, cost: 122_623.89 });
});
