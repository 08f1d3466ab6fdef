/*
 * Checks the book report from end to end: entries and summaries are written through the router of
 * a test core, then the report is read back either as a document or as the HTML of a preview. Each
 * test sets up its own core and company, so none depends on another's data.
 */
import { expect, test } from 'vitest';
import { buildDefterDocument } from '#shared/analiz/defter/report/book-document.ts';
import type { BookEntryInput } from '#shared/contracts/analiz/defter.ts';
import { DEFTER_REPORT_CODE } from '#shared/rapor/codes.ts';
import type { ReportSection } from '#shared/rapor/document.ts';
import { testCore } from '../../testing/test-core.ts';

/**
 * Amounts are in minor units, so 100_00 is 100 lira. Tests spread this entry and override what
 * they need, such as the VAT or the date.
 */
const income = (kind: 'gelir' | 'emtia_satis', collected = true): BookEntryInput => ({
  entryDate: '2025-01-10',
  documentNo: null,
  documentType: 'fatura',
  kind,
  expenseCategory: null,
  counterparty: null,
  description: 'Hasılat',
  amountMinor: 100_00,
  vatRate: '0',
  vatMinor: 0,
  withholdingMinor: 0,
  collected,
});

/**
 * The period covers January to March. documentOf asks for the summary anew at each call, so a test
 * can write between two calls and compare the reports.
 */
async function bookOf(companyType: 'SAHIS' | 'SERBEST_MESLEK' | 'AS') {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const bookType = ({ SAHIS: 'isletme', SERBEST_MESLEK: 'serbest_meslek', AS: 'bilanco' } as const)[
    companyType
  ];
  const company = { code: 'ADA', name: 'Ada', companyType, bookType };
  const { id: companyId } = await owner.call('companies.create', company);
  const period = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 3 });
  const place = { companyId, periodId: period.id };
  const documentOf = async () => buildDefterDocument(await owner.call('defter.ozet', place));
  return { core, owner, place, documentOf };
}

/**
 * Keeps one name for each section, in order, so an index found in this list also fits the sections
 * themselves.
 */
const headings = (sections: readonly ReportSection[]) =>
  sections.map((section) => (section.type === 'warning' ? section.title : section.heading));

test('a shop’s report has both sides of its book; what isn’t known is no zero', async () => {
  const { owner, place, documentOf } = await bookOf('SAHIS');
  // Only the sales are entered. The opening stock stays unknown, which is why its cell is null
  // with a note and the total of the income side is 'kismi', though it has a value.
  await owner.call('defter.ozetKaydet', { ...place, span: '3ay', salesMinor: 500_00 });
  const entered = await documentOf();
  expect(headings(entered.sections)).toEqual([
    'Defter türü',
    'İşletme hesabı özeti (VUK md. 196)',
    'Kâr hesabı',
    'KDV özeti',
    'Stopaj ve geçici vergi',
    'Göstergeler',
  ]);
  // An empty object accepts whatever row stands there, but the array's length must match: the
  // table has to have exactly four rows.
  expect(entered.sections[1]).toMatchObject({
    rows: [
      {
        giderTutar: {
          value: null,
          status: 'eksik',
          note: 'Dönem özetinde dönem başı emtia mevcudu girilmedi.',
        },
        gelirTutar: { value: 500_00n, status: 'kesin' },
      },
      {},
      {},
      { gelirTutar: { value: 500_00n, status: 'kismi', bold: true } },
    ],
  });
  // An entry brings the monthly section, and its VAT of 20_00 becomes the VAT payable, as nothing
  // is there to deduct from it.
  await owner.call('defter.kayitEkle', {
    ...place,
    rows: [{ ...income('emtia_satis'), vatRate: '0.2', vatMinor: 20_00 }],
  });
  const { sections } = await documentOf();
  expect(headings(sections)).toContain('Aylık hasılat ve gider');
  expect(sections[headings(sections).indexOf('KDV özeti')]).toMatchObject({
    items: [{}, {}, {}, { label: 'Ödenecek KDV', value: { value: 20_00n } }, { value: { value: 0n } }, {}],
  });
});

test('a self-employed person’s report tells the earnings in one list', async () => {
  const { owner, place, documentOf } = await bookOf('SERBEST_MESLEK');
  // Two entries of 100_00, the second not collected: the first two items are expected to be 100_00
  // and not 200_00, so income counts once it is collected.
  await owner.call('defter.kayitEkle', { ...place, rows: [income('gelir'), income('gelir', false)] });
  const { title, subtitle, sections } = await documentOf();
  expect([title, subtitle]).toEqual(['Serbest meslek kazanç özeti', 'Ada · 2025 (3 aylık) · Ocak–Mart']);
  expect(sections[1]).toMatchObject({
    type: 'keyValue',
    items: [{ value: { value: 100_00n } }, { value: { value: 100_00n } }, {}, {}, {}, {}, {}],
  });
  expect(sections[2]).toMatchObject({ heading: 'Aylık hasılat ve gider' });
});

test('balance-sheet books have no such report', async () => {
  const { documentOf } = await bookOf('AS');
  await expect(documentOf()).rejects.toThrow('hesap özeti düzenlenmez');
});

test('the report is of the span that was asked for, and of no other company’s period', async () => {
  const { owner, place } = await bookOf('SAHIS');
  const { companyId } = place;
  // A second period of the same year, now of twelve months, since the first ends in March and
  // could not hold a half-year.
  const year = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  // The default applies only where donem is left out; an explicit null is passed on and leaves the
  // period to be found by the report.
  const preview = (sirket: string, aralik: string, donem: string | null = year.id) =>
    owner.call('rapor.preview', {
      tur: 'rapor',
      code: DEFTER_REPORT_CODE,
      params: { sirket, donem, aralik },
    });
  const half = (await preview(companyId, '6ay')).html.join('');
  for (const text of ['Ocak–Haziran', '30.06.2025']) expect(half).toContain(text);

  // As a schedule asks in January.
  expect((await preview(companyId, 'yil', null)).html.join('')).toContain('31.12.2025');

  // The period asked for still belongs to the first company, so the refusal has to name the
  // period.
  const other = await owner.call('companies.create', { code: 'BORA', name: 'Bora' });
  await expect(preview(other.id, 'yil')).rejects.toThrow(/dönem/);
});

test('only a month that is over and has no entries is told as missing', async () => {
  const { core, owner, place } = await bookOf('SERBEST_MESLEK');
  const rows = ['2025-01-10', '2025-02-10'].map((entryDate) => ({ ...income('gelir'), entryDate }));
  await owner.call('defter.kayitEkle', { ...place, rows });
  const missing = async (today: string) => {
    // The clock is set before the preview, as the report judges by it which months are over.
    core.setNow(today);
    const params = { sirket: place.companyId, donem: place.periodId, aralik: '3ay' };
    const { html } = await owner.call('rapor.preview', { tur: 'rapor', code: DEFTER_REPORT_CODE, params });
    return /(\d+) değer için bilgi bekleniyor/.exec(html.join(''))?.[1];
  };
  // January and February have entries, March has none. On 10 March that month still runs, so the
  // pattern finds nothing and gives undefined; on 10 April it is over, and two values are awaited.
  expect([await missing('2025-03-10'), await missing('2025-04-10')]).toEqual([undefined, '2']);
});
