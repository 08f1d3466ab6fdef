/*
 * Checks how a report gets its evaluation and how failed basic checks of the statements reach its
 * top. A shared setup builds companies with stored check results and attaches the summary of a
 * registered provider to a small document. Some tests go through that whole path, others call the
 * gate or the document summary directly. Two rules run through them: a failure in the evaluation
 * never stops the report, and a failed basic check isn't hidden by a missing or switched-off
 * summary.
 */
import { expect, test } from 'vitest';
import { estimated, missing } from '#shared/money/figure.ts';
import { FINANCIAL_STATEMENTS_REPORT_CODE, ORANLAR_REPORT_CODE } from '#shared/rapor/codes.ts';
import { buildExecutiveSummary } from '#shared/rapor/degerlendirme/build.ts';
import {
  BILANCO_DENKLIK_UYARI_BASLIGI,
  consistencyItems,
  temelTutarlilikUygula,
} from '#shared/rapor/degerlendirme/consistency.ts';
import { ASSESSMENT_LIMITS, type AttentionItem } from '#shared/rapor/degerlendirme/summary.ts';
import type { ReportParams } from '#shared/rapor/params.ts';
import { insertChecks } from '../../db/stores/analiz/run-results.ts';
import { testBooks } from '../../testing/test-books.ts';
import { TEST_TIME, testCore } from '../../testing/test-core.ts';
import { testDocument, testSummary } from '../../testing/test-reports.ts';
import { createBuildContext } from '../definitions/build-context.ts';
import { attachAssessment } from './attach.ts';
import { temelTutarlilikMaddeleri } from './consistency-items.ts';
import { belgedenOzet } from './document-summary.ts';
import { registerOzetSaglayici, type SummaryProvider } from './providers.ts';

/**
 * The bracketed source at the start and the advice at the end matter: the tests expect the gate to
 * drop the first and replace the second with a place to look.
 */
const UNBALANCED = {
  checkCode: 'BILANCO_DENKLIGI',
  passed: false,
  message:
    '[Beyanname/doğrudan tablo kaynağı] Bilanço denk değil: fark 5 ₺. Fark, eşlenemeyen kalemlerden gelebilir; onaylarsanız analiz mevcut kalemlerle sürer.',
};
/**
 * Its reference equals the title of the report's own balance warning, which lets the gate
 * recognise both as the same matter.
 */
const OWN_ITEM: AttentionItem = {
  oncelik: 'kritik',
  metin: 'Denk değil',
  hedef: { rota: '/', referans: BILANCO_DENKLIK_UYARI_BASLIGI },
};

/**
 * Gives every test a core of its own, with the books working on that core's database, so that the
 * build context sees the companies added here.
 */
async function setting() {
  const core = await testCore();
  const books = testBooks(core.database);
  const { user } = await core.signedIn('sahip');
  const ctx = createBuildContext(core.database.db, user, new Date(TEST_TIME), '1.0.0');
  // Adds a company with one period in 2025, a trial balance and an analysis run that holds the
  // given checks. Without checks the run has no results.
  const companyWith = (code: string, ...checks: (typeof UNBALANCED)[]) => {
    const { id } = books.company(code);
    const run = books.run(books.mizan(books.period(id, 2025)));
    const rows = checks.map((check) => ({ ...check, severity: 'WARNING' as const, detailJson: null }));
    insertChecks(books.repo, { trialBalanceId: run.trialBalanceId, runId: run.id }, rows);
    return id;
  };
  // Registers the provider and attaches its summary to a document whose one section is a critical
  // balance warning. A later registration for the same code takes the place of the earlier one,
  // which lets a test use a code twice.
  const assessed = (code: string, provider: SummaryProvider, params: ReportParams = {}) => {
    registerOzetSaglayici(code, provider);
    const document = testDocument({
      type: 'warning',
      level: 'kritik',
      title: BILANCO_DENKLIK_UYARI_BASLIGI,
      messages: ['Denk değil'],
    });
    return attachAssessment({ code, params, ctx, document });
  };
  return { core, ctx, companyWith, assessed };
}

test('a list is judged by those of its rows that wait', async () => {
  const { ctx } = await setting();
  const rows = [{ durum: 'Açık' }, { durum: 'Kapalı' }, { durum: 'Açık' }];
  // Both tables hold the same rows, so a count of 2 and not 4 shows that only the named table is
  // judged. The company in front of its heading doesn't prevent the match.
  const document = testDocument(
    { type: 'table', heading: 'ADA · Talepler', columns: [], rows },
    { type: 'table', heading: 'Geçmiş', columns: [], rows },
  );
  const summary = (durum: string) =>
    belgedenOzet(
      {
        kod: 'deneme',
        konu: 'Talepler',
        rota: '/',
        dayanak: [],
        bekleyen: [
          {
            tablo: 'Talepler',
            bekler: (row) => row.durum === durum,
            oncelik: 'yuksek',
            metin: ({ length }) => `${length} talep bekliyor.`,
          },
        ],
      },
      { params: {}, ctx, document },
    );
  expect(await summary('Açık')).toMatchObject({ duzey: 'yuksek', dikkat: [{ metin: '2 talep bekliyor.' }] });
  // When no row waits there is no item at all, rather than one that says 0.
  expect((await summary('Yeni')).dikkat).toEqual([]);
  const columns = ['ad', 'adet'].map((key) => ({ key, label: key }));
  const list = testDocument({ type: 'table', columns, rows: [{ ad: 'Kalem', adet: 5 }] });
  const unjudged = { kod: 'deneme', konu: 'Kalemler', rota: '/', dayanak: [] };
  // Without a rule for what waits the level stays null, so a plain list isn't called good or bad.
  expect((await belgedenOzet(unjudged, { params: {}, ctx, document: list })).duzey).toBeNull();
});

test('a report opens with its evaluation, and figures keep their status in it', async () => {
  const { assessed } = await setting();
  const summary = testSummary({
    puan: missing('Mizan yok'),
    dikkat: [
      {
        oncelik: 'yuksek',
        metin: 'Sayım sürüyor',
        kullaniciAciklamasi: true,
        etki: estimated('12.5', [], 'Oranla'),
        sorumlu: 'Depo',
      },
    ],
    toplamDikkat: 9,
    yol: [{ adim: 'Sayın' }],
    uyarilar: ['Taslak mizan'],
  });
  const { sections } = await assessed('deneme.ozetli', () => summary);
  // The total of 9 with one item listed gives "1 / 9" in the heading. The estimate of 12.5 arrives
  // as 1250, in hundredths, and keeps its status and note. A missing place shows as a dash, and
  // the responsible "Depo" stands in for a duration. The report's own warning comes after all of
  // this.
  expect(sections).toMatchObject([
    {
      items: expect.arrayContaining([
        { label: 'Puan', value: expect.objectContaining({ value: null, status: 'eksik' }) },
      ]),
    },
    {
      heading: 'Dikkat edilecek noktalar (en önemli 1 / 9)',
      rows: [
        {
          metin: 'Kullanıcı açıklaması: Sayım sürüyor',
          yer: '—',
          etki: { value: 1250, status: 'tahmini', note: 'Oranla' },
          sure: 'Depo',
        },
      ],
    },
    { rows: [{ no: 1, adim: 'Sayın' }] },
    { title: 'Bilmeniz gerekenler', messages: ['Taslak mizan'] },
    { title: BILANCO_DENKLIK_UYARI_BASLIGI },
  ]);
  // With comments switched off the evaluation is left out whole, and the report's own section
  // remains.
  const silent = await assessed('deneme.ozetli', () => summary, { yorumlar: 'hayir' });
  expect(silent.sections).toMatchObject([{ title: BILANCO_DENKLIK_UYARI_BASLIGI }]);
});

// Anything can be thrown, so the second case rejects with a number: the reader gets a general
// reason, while the log keeps the thrown value itself.
test.each([
  [new Error('Oranlar okunamadı'), 'Oranlar okunamadı'],
  [42, 'bilinmeyen neden'],
])('a provider that fails with %s does not stop the report', async (failure, reason) => {
  const { core, assessed } = await setting();
  const { scope, sections } = await assessed('deneme.ozetli', () => Promise.reject(failure));
  expect(scope).toEqual([{ label: 'Genel değerlendirme', value: `Bu raporda hazırlanamadı (${reason}).` }]);
  // The one section left is the report's own; the failure is told in the scope alone.
  expect(sections).toHaveLength(1);
  expect(core.log).toContainEqual(expect.objectContaining({ level: 'warn', detail: failure }));
});

test('statements that failed a basic check say so at the top, in place of their own warning', async () => {
  const { companyWith, assessed } = await setting();
  // Two of these four may show up. The passed check is no failure, and the negative equity one
  // fails without counting as a basic check. The balance check is stored last but is expected
  // first.
  const sirket = companyWith(
    'ADA',
    { checkCode: 'GT_BILANCO_UYUMU', passed: false, message: 'Fark var. Bakılacak yer: 590.' },
    { checkCode: 'MIZAN_DENKLIGI', passed: true, message: 'Denk.' },
    { checkCode: 'NEGATIF_OZKAYNAK', passed: false, message: 'Eksi.' },
    UNBALANCED,
  );
  const provider = () => testSummary({ dikkat: [OWN_ITEM] });
  const { sections } = await assessed(FINANCIAL_STATEMENTS_REPORT_CODE, provider, { sirket });
  const yargi =
    'Temel tutarlılık kontrolü geçmedi: Bilanço denk değil; Gelir tablosu bilançoyla uyuşmuyor. Durum iyi.';
  // Three sections and no fourth: the document's own balance warning gives way to the gate's. The
  // level rises to critical although the provider's summary was good, and the provider's own
  // balance item is gone, so both rows come from the gate.
  expect(sections).toMatchObject([
    {
      level: 'kritik',
      messages: [
        expect.stringMatching(/^Temel tutarsızlık: Bilanço denk değil: fark 5 ₺\. Bakılacak yer: .+\.$/),
        expect.stringMatching(/^Temel tutarsızlık: Gelir tablosu .+\)\. Fark var\. Bakılacak yer: 590\.$/),
      ],
    },
    {
      items: expect.arrayContaining([
        { label: 'Düzey', value: 'Kritik' },
        { label: 'Yargı', value: yargi },
      ]),
    },
    { heading: 'Dikkat edilecek noktalar', rows: [{ yer: 'Bilanço denk değil' }, { no: 2 }] },
  ]);

  // This summary is built without findings, so the count of 2 in its verdict has to come from the
  // gate's items.
  const counted = await assessed(
    ORANLAR_REPORT_CODE,
    () =>
      buildExecutiveSummary({
        kod: ORANLAR_REPORT_CODE,
        konu: 'Oranlar',
        bulgular: [],
        dayanak: [],
        kapsam: '',
      }),
    { sirket },
  );
  expect(JSON.stringify(counted.sections)).toContain('uyuşmuyor. Oranlar: 2 dikkat maddesi var.');
  // Switching comments off removes the evaluation but not the warning about failed checks.
  const silent = await assessed(ORANLAR_REPORT_CODE, provider, { sirket, yorumlar: 'hayir' });
  expect(silent.sections[0]).toEqual(sections[0]);

  // The same holds when the provider fails: the gate's warning is the whole content, still in
  // place of the document's own.
  const failing = await assessed(FINANCIAL_STATEMENTS_REPORT_CODE, () => Promise.reject(1), { sirket });
  expect(failing.sections).toEqual([sections[0]]);
  // The gate works for certain report codes only. Here the same company with the same failed
  // checks keeps its good level.
  const ungated = await assessed('deneme.ozetli', provider, { sirket });
  expect(ungated.sections[0]).toMatchObject({
    items: expect.arrayContaining([{ label: 'Düzey', value: 'İyi' }]),
  });
});

test('among several companies each failed check names its own and takes nothing from the summary', async () => {
  const { ctx, companyWith } = await setting();
  const ids = [companyWith('ADA', UNBALANCED), companyWith('BORA', UNBALANCED)];
  // The list has spaces, an empty entry, an unknown code and a repeat, and names ADA a second
  // time. Each company must still be checked once, which gives two items.
  const params = { sirket: ids[0] ?? '', sirketler: 'BORA, ADA,,YOK,BORA', yil: '2025' };
  const items = temelTutarlilikMaddeleri({ params, ctx });
  // The company's id is part of the reference, so the same failed check of two companies makes two
  // items.
  expect(items.map(({ hedef }) => hedef?.referans)).toEqual(
    ids.map((id) => `temel-tutarlilik:BILANCO_DENKLIGI@${id}`),
  );
  expect(items[1]?.metin).toMatch(/^Temel tutarsızlık: BORA: Bilanço/);
  // The option to drop the balance warning is on, yet the provider's item stays, since the
  // failures belong to several companies. That makes 2 + 1 = 3 in total.
  const gated = temelTutarlilikUygula(testSummary({ dikkat: [OWN_ITEM] }), items, {
    bilancoUyarisiniDus: true,
  });
  expect(gated).toMatchObject({ dikkat: [...items, OWN_ITEM], toplamDikkat: 3 });
  // Compares identity, not content: applying the same items again must give back the very same
  // summary, without doubling them.
  expect(temelTutarlilikUygula(gated, items)).toBe(gated);
  expect(temelTutarlilikMaddeleri({ params: { ...params, donemUzunlugu: '6' }, ctx })).toHaveLength(1);
});

test('no failed check is cut off, however many there are', () => {
  // One more than a summary usually lists. All of the gate's items stay, and the provider's own
  // item is pushed off the list but still counted, hence the total of length + 1.
  const length = ASSESSMENT_LIMITS.value.attentionMax + 1;
  // Each item needs a company id of its own, as equal ids would give them equal references.
  const items = Array.from({ length }, (_, id) =>
    consistencyItems({ runId: 'r', checks: [UNBALANCED], company: { id: `${id}`, name: 'A' } }),
  ).flat();
  expect(temelTutarlilikUygula(testSummary({ dikkat: [OWN_ITEM] }), items)).toMatchObject({
    dikkat: items,
    toplamDikkat: length + 1,
  });
});

test('a gate that fails is logged and lets the report through', async () => {
  const { core, ctx, companyWith } = await setting();
  const sirket = companyWith('ADA', UNBALANCED);
  // Without its table the gate's query throws. The gate then answers with no items and leaves a
  // log entry, so the report goes on without the check.
  core.database.sqlite.exec('DROP TABLE data_quality_checks');
  expect(temelTutarlilikMaddeleri({ params: { sirket }, ctx })).toEqual([]);
  expect(core.log.at(-1)?.message).toMatch(/^Temel tutarlılık kapısı çalıştırılamadı/);
});
