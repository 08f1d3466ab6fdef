/*
 * Exercises the two analysis reports from stored balances to printed text. company() sets up a
 * test company with a `build` that goes through the report registry; each `run` stores an analysis
 * of a year, and tablesOf turns the resulting document into plain lines to compare. Where a test
 * needs the year before, 2024 is analysed before 2025. The balances are small enough to check
 * every expected amount by hand.
 */
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { statementOptions } from '#shared/analiz/tablolar/report/options.ts';
import { financialStatementsDocument } from '#shared/analiz/tablolar/report/statements-document.ts';
import { DIRECT_CASHFLOW_REPORT_CODE, FINANCIAL_STATEMENTS_REPORT_CODE } from '#shared/rapor/codes.ts';
import type { ReportDocument } from '#shared/rapor/document.ts';
import type { ReportParams } from '#shared/rapor/params.ts';
import { prepareTable } from '#shared/rapor/print/table-measure.ts';
import { createBuildContext } from '../../rapor/definitions/build-context.ts';
import { reportRegistry } from '../../rapor/definitions/registry.ts';
import { type TestBalance, testAnalyses } from '../../testing/test-analyses.ts';
import { addBankStatement } from '../../testing/test-bank-statement.ts';
import { TEST_TIME, testFolder } from '../../testing/test-core.ts';

/**
 * Rows are account code, debit and credit. Both sides come to 100.
 */
const OPENING: readonly TestBalance[] = [
  ['102', '100'],
  ['500', '', '100'],
];
/**
 * Both sides come to 240. The result is 130 − 30 = 100, and the assets are 160 + 50 − 10 = 200,
 * which equals the capital of 100 plus that result.
 */
const CLOSING: readonly TestBalance[] = [
  ['102', '160'],
  ['255', '50'],
  ['257', '', '10'],
  ['500', '', '100'],
  ['600', '', '130'],
  ['632', '30'],
];

async function company() {
  const analyses = await testAnalyses();
  const { books, owner, companyId } = analyses;
  const build = async (params: ReportParams, code = FINANCIAL_STATEMENTS_REPORT_CODE) => {
    // The fixed time keeps the documents independent of the day on which the tests run.
    const ctx = createBuildContext(books.db, owner.user, new Date(TEST_TIME), '1.0.0');
    const document = await reportRegistry.get(code)?.build({ sirket: companyId, ...params }, ctx);
    // An unregistered code gives undefined through the optional call, so it fails here with a
    // clear text and not later in an assertion.
    if (!document) throw new Error('Rapor kayıtlı değil.');
    return document;
  };
  return { ...analyses, build };
}

/** The document's tables as they are printed, one text for each row. */
const tablesOf = ({ sections }: ReportDocument) =>
  sections
    .filter((section) => section.type === 'table')
    .map((table) => {
      // The cells come from the step that prepares tables for print, so the assertions see
      // formatted amounts and not raw values.
      const { columns, rows, totals } = prepareTable(table);
      const line = (cells: readonly { text: string }[]) => cells.map(({ text }) => text).join(' | ');
      return {
        ...table,
        head: columns.map(({ label }) => label),
        lines: rows.map(line),
        foot: totals && line(totals),
      };
    });

const boxesOf = ({ sections }: ReportDocument) => sections.filter((section) => section.type === 'warning');

test('the T form pairs the two sides beside the year before and ends with both totals', async () => {
  const { run, build } = await company();
  await run(2024, OPENING);
  await run(2025, CLOSING);
  const document = await build({ tablo: 'bilanco', sifirGizle: true });
  const [sheet, ...others] = tablesOf(document);
  // Asking for the balance sheet alone gives exactly one table.
  expect(others).toEqual([]);
  expect(document.scope.map(({ label }) => label).join()).toContain('Dönem,Dönem esası');
  expect(sheet).toMatchObject({ heading: expect.stringContaining('(T biçimi)'), landscape: true });
  // Both sides end at 200 for 2025 and 100 for 2024. Only the liabilities side of 2025 carries the
  // tilde of an estimate, since it contains the year's result.
  expect(sheet?.foot).toBe(
    'Aktif (Varlıklar) Toplamı | 200,00 ₺ | 100,00 ₺ | Pasif (Kaynaklar) Toplamı | ~200,00 ₺ | 100,00 ₺',
  );
  const lines = sheet?.lines ?? [];
  // Account 257 has a credit balance among the assets, so its 10 is shown as a deduction in
  // parentheses. 2024 has no such account, hence the dash.
  expect(lines).toContainEqual(expect.stringMatching(/^257 .* \| \(10,00 ₺\) \| — /));
  // Totals stand in the foot only; a row that repeated them would be caught here.
  expect(lines.join()).not.toContain('Toplamı');
  expect(lines[0]).toMatch(/^I\. Dönen Varlıklar .* III\. Kısa Vadeli/);

  const [groups] = tablesOf(
    await build({ tablo: 'bilanco', sifirGizle: true, altHesaplar: false, sayfa: 'dikey' }),
  );
  expect(groups?.landscape).toBe(false);
  // The asset side has run out of rows by now, so its three cells are empty while the other side
  // ends with the result of 130 − 30 = 100.
  expect(groups?.lines.at(-1)).toBe(' |  |  | F. Dönem Net Kârı (Zararı) | ~100,00 ₺ | —');
});

test('the switches decide which rows a list has', async () => {
  const { run, build } = await company();
  await run(2025, CLOSING);
  const listOf = async (params: ReportParams) =>
    tablesOf(await build({ tablo: 'bilanco', gorunum: 'liste', ...params }))[0];
  const whole = await listOf({});
  // With no year before, the list has a single amount column beside the names.
  expect(whole).toMatchObject({ landscape: false, head: ['Kalem', expect.stringContaining('2025')] });
  // Looks for three kinds of row: an account, a group without any balance and a group with one.
  // Each switch below must remove exactly one of them.
  const has = (table: typeof whole) =>
    [/^102 /, /Stoklar/, /Hazır Değerler/].map((row) => table?.lines.some((line) => row.test(line)));
  expect(has(whole)).toEqual([true, true, true]);
  expect(has(await listOf({ altHesaplar: false }))).toEqual([false, true, true]);
  // CLOSING has no stock account, so Stoklar is zero and goes, while account 102 and its group
  // stay.
  expect(has(await listOf({ sifirGizle: true }))).toEqual([true, false, true]);
});

test('a table that only waits for data stands in the report of its own; in the whole one a line says why not', async () => {
  const { run, build } = await company();
  await run(2025, CLOSING);
  const first = await build({});
  // Only 2025 is analysed so far, so the cash flow table is left out and a warning further down
  // gives the reason.
  expect(tablesOf(first).map(({ sheetName }) => sheetName)).toEqual([
    'Bilanço',
    'Gelir tablosu',
    'Satışların maliyeti',
  ]);
  expect(first.sections.filter(({ type }) => type === 'paragraph')).toHaveLength(3);
  expect(boxesOf(first)[0]?.messages).toEqual([
    'Önceki dönem mizanı olmadığı için dolaylı yöntem nakit akış tablosu üretilmedi.',
  ]);
  // Asked for by themselves, the tables that wait for data do appear.
  const others = tablesOf(await build({ tablo: 'diger' }));
  expect(others.map(({ sheetName }) => sheetName)).toEqual([
    'Satışların maliyeti',
    'Kâr dağıtım',
    'Fon akım',
  ]);
  // The lookahead forbids any 0,00 in the table: a figure that isn't known yet must read as
  // awaited and not as zero.
  expect(others.at(-1)?.lines.join()).toMatch(/^(?!.*0,00).*Bilgi bekleniyor/);

  // 2025 is analysed a second time because its first run was made when there was no 2024 to
  // compare with.
  await run(2024, OPENING);
  await run(2025, CLOSING);
  const [indirect] = tablesOf(await build({ tablo: 'nakit' }));
  // Account 102 goes from 100 to 160, so cash changes by 60.
  expect(indirect?.lines.at(-1)).toBe('Nakitteki net değişim | ~60,00 ₺');
});

test('a comparison is a run of the same company; one of the same period is told by its number', async () => {
  const { run, build, books, owner } = await company();
  const first = await run(2025, OPENING);
  await run(2025, CLOSING);
  const [income] = tablesOf(await build({ tablo: 'gelir', karsilastirma: first.id }));
  // Both runs carry the same period label, so the version number tells the columns apart: the
  // reported run 2 comes first, the chosen run 1 second.
  expect(income?.head.slice(1)).toEqual([2, 1].map((no) => `${first.periodLabel} · sürüm ${no}`));

  // An unknown id must fail and not quietly fall back to another comparison.
  await expect(build({ karsilastirma: 'yok' })).rejects.toThrow('Karşılaştırma çalıştırması bulunamadı.');
  // A second company gets an analysis of its own, entered by hand, so that its run exists and can
  // be refused only for belonging elsewhere.
  const companyId = books.company('BORA').id;
  const rows = OPENING.map(([accountCode, debit, credit = '']) => ({ accountCode, debit, credit }));
  const periodId = books.period(companyId, 2025, 12).id;
  const draft = await owner.call('analizYukleme.elleGiris', { companyId, periodId, rows });
  const foreign = await owner.call('analiz.baslat', { trialBalanceId: draft.id, jobId: 'b' });
  await expect(build({ karsilastirma: foreign.id })).rejects.toThrow('aynı şirkete ait olmalıdır');
});

test('the direct cash flow says why it is empty, and shows receipts and payments once there is a statement', async () => {
  const { run, build, books, owner, companyId } = await company();
  await run(2024, OPENING);
  await run(2025, CLOSING);
  const empty = await build({}, DIRECT_CASHFLOW_REPORT_CODE);
  // Without a bank statement there is no table at all, only the box that explains it.
  expect(tablesOf(empty)).toEqual([]);
  expect(boxesOf(empty)).toMatchObject([{ title: 'Tablo üretilemedi' }]);

  // Amounts are in minor units, so 80_00 is 80,00 ₺. Receipts of 80 less payments of 20 give 60,
  // the same change that account 102 shows between the two years.
  addBankStatement(books.repo, companyId, 100_00, [
    { rowNo: 1, txDate: '2025-03-01', description: 'GELEN EFT', amountMinor: 80_00 },
    { rowNo: 2, txDate: '2025-03-02', description: 'Ofis kirası', amountMinor: -20_00 },
  ]);
  const [flows] = tablesOf(await build({}, DIRECT_CASHFLOW_REPORT_CODE));
  // The rows read receipts, payments, net and, with one movement each, a final 1. Further rows may
  // stand beside these.
  expect(flows?.lines).toEqual(
    expect.arrayContaining([
      'Müşterilerden tahsilatlar | 80,00 ₺ | 0,00 ₺ | 80,00 ₺ | 1',
      'Kira ödemeleri | 0,00 ₺ | −20,00 ₺ | −20,00 ₺ | 1',
      'Net nakit değişimi |  |  | 60,00 ₺ | ',
    ]),
  );
  const report = { code: DIRECT_CASHFLOW_REPORT_CODE, params: { sirket: companyId } };
  const {
    html: [html = ''],
  } = await owner.call('rapor.preview', { tur: 'rapor', ...report });
  // The s flag lets the dot cross line breaks, as the two headings stand far apart in the page.
  expect(html).toMatch(/Dolaylı yöntemle karşılaştırma.*Vadesiz \(TRY\)/s);
});

test('sides that differ are the first thing that any of the statements says', async () => {
  const { run, owner } = await company();
  const asked = { runId: (await run(2025, OPENING)).id };
  const view = await owner.call('analiz.resmiTablolar', asked);
  // The stored books balance, so the difference is written into the view by hand and the document
  // is built without the registry.
  const { sections } = financialStatementsDocument({
    companyLabel: 'Ada',
    view: { ...view, bilanco: { ...view.bilanco, balanced: false, denklikAciklamasi: 'Aktif fazla.' } },
    indirect: (await owner.call('analiz.tablolar', asked)).cashflow,
    options: statementOptions({ tablo: 'gelir' }),
  });
  // Only the income statement was asked for, yet the message about the balance sheet still comes
  // first.
  expect(sections[0]).toMatchObject({ level: 'kritik', messages: ['Aktif fazla.'] });
});

test('the statements open with the result and the largest changes, and the result is an estimate everywhere', async () => {
  const { run, owner, companyId } = await company();
  // 2024 earns 70 − 40 = 30 on assets of 130.
  await run(2024, [
    ['102', '130'],
    ['500', '', '100'],
    ['600', '', '70'],
    ['632', '40'],
  ]);
  // 2025 loses 250 − 60 = 190 and has assets of 45 + 20 = 65.
  await run(2025, [
    ['102', '45'],
    ['153', '20'],
    ['320', '', '155'],
    ['500', '', '100'],
    ['600', '', '60'],
    ['632', '250'],
  ]);
  const { degerlendirme } = await owner.call('degerlendirme.getir', {
    code: FINANCIAL_STATEMENTS_REPORT_CODE,
    params: { sirket: companyId },
  });
  // The changes are ordered by size, whatever their direction: payables 0 to 155, cash 130 to 45,
  // stocks 0 to 20, then expenses 40 to 250 and sales 70 to 60.
  expect(degerlendirme?.yargi).toBe(
    '2025 dönemi net sonucu tahmini 190,00 ₺ zarar (2024: tahmini 30,00 ₺ kâr); aktif toplamı 65,00 ₺. ' +
      'Bilançoda en büyük değişimler: Ticari Borçlar 155,00 ₺ arttı; Hazır Değerler 85,00 ₺ azaldı; Stoklar 20,00 ₺ arttı. ' +
      'Gelir tablosunda en büyük değişimler: Faaliyet Giderleri 210,00 ₺ arttı; Brüt Satışlar 10,00 ₺ azaldı. ' +
      '3 dikkat maddesi var (1 kritik, 1 yüksek, 1 orta).',
  );
  const [latest] = await owner.call('analiz.calistirmalar', { companyId });
  const { spread, cashflow } = await owner.call('analiz.tablolar', { runId: latest?.id ?? '' });
  // The estimate must also mark equity, which contains the result, and the cash flow line that
  // starts from it.
  expect(spread.filter(({ current }) => current.status === 'tahmini').map(({ key }) => key)).toEqual(
    expect.arrayContaining(['ozkaynak', 'netProfit']),
  );
  expect(cashflow.lines.find(({ label }) => label.startsWith('Dönem net'))?.current.status).toBe('tahmini');
});

test('half a year isn’t set against a whole one, and a look at the statements alone calls nobody good', async () => {
  const { run, owner, companyId } = await company();
  await run(2024, CLOSING);
  // The balances are those of 2024 but end in month 6, so equal figures still must not be set
  // against each other.
  await run(2025, CLOSING, 6);
  const { degerlendirme } = await owner.call('degerlendirme.getir', {
    code: FINANCIAL_STATEMENTS_REPORT_CODE,
    params: { sirket: companyId },
  });
  expect(degerlendirme?.duzey).toBeNull();
  expect(degerlendirme?.yargi).toMatch(/net sonucu tahmini 100,00 ₺ kâr; .* karşılaştırılamaz\.$/);
});

test('the mail of a report on the latest analysis names its year', async () => {
  const { run, core, owner, companyId } = await company();
  await run(2025, CLOSING);
  // The path has to wait in the shell before the report is generated, since it answers the
  // question where to save.
  core.shell.picks.push([join(testFolder(), 'tablolar.html')]);
  const report = { code: FINANCIAL_STATEMENTS_REPORT_CODE, params: { sirket: companyId } };
  const saved = await owner.call('rapor.generate', { ...report, format: 'html' });
  const reportId = saved.status === 'ok' ? saved.report.id : '';
  // The request names no run or year, so the 2025 in the subject must come from the analysis that
  // the report was built on.
  expect(await owner.call('paylasim.taslak', { reportId })).toMatchObject({
    subject: 'Mali tablolar · ADA · 2025',
  });
});
