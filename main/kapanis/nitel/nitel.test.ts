/*
 * Runs the qualitative rating through its real calls: saving answers, reading them in the
 * negotiation file and building the report text. The first test follows one record through
 * refusals and an update, so its steps depend on their order; the second checks the wording for a
 * very weak company.
 */
import { expect, test } from 'vitest';
import { NITEL_DEGERLENDIRME_REPORT_CODE } from '#shared/rapor/codes.ts';
import { testAnalyses } from '../../testing/test-analyses.ts';
import { reportText } from '../../testing/test-reports.ts';

test('a period has one set of answers, whose points reach the report and the negotiation file', async () => {
  const { owner, books, companyId } = await testAnalyses();
  const period = { companyId, periodId: books.period(companyId, 2025, 12).id };
  const save = (answers: Record<string, string>, record = {}) =>
    owner.call('nitel.kaydet', { ...period, answers, ...record });
  expect((await owner.call('nitel.sorular', {})).maxTotal).toBe(100);
  // ORTAK_A is a known question, as the later save shows, but this option is not one of its own,
  // so the whole save is refused.
  await expect(save({ ORTAK_A: 'ORTAK_B1' })).rejects.toThrow('soru listesinde yok');

  const { id, score } = await save({});
  // No answers means no score, which is kept apart from a score of zero.
  expect(score).toBeNull();
  // The record now exists, so a save without its id counts as a second first save.
  await expect(save({})).rejects.toMatchObject({ code: 'SURUM_CAKISMASI' });
  await save({ ORTAK_A: 'ORTAK_A2', PAZAR_B: 'PAZAR_B3', BANKA_A: 'BANKA_A2' }, { id, version: 1 });

  expect((await owner.call('gorusmeDosyasi.getir', period)).qualitative).toEqual({
    score: 10,
    maxTotal: 100,
    answered: 3,
    total: 20,
  });
  expect(
    await reportText(owner, NITEL_DEGERLENDIRME_REPORT_CODE, { sirket: companyId, donem: period.periodId }),
  ).toContain(
    'En düşük puanlı cevaplar: Son iki yılda kredi ödemeleri (30 günü aşmayan gecikme oldu, 2 / 5 puan); Şirket kaç yıldır faaliyette? (3–10 yıl, 3 / 5 puan).',
  );
});

test('the report opens with the weakest answers where most points were lost', async () => {
  const { owner, books, companyId } = await testAnalyses();
  const period = { companyId, periodId: books.period(companyId, 2025, 12).id };
  const { groups } = await owner.call('nitel.sorular', {});
  // Takes the first option of each question; together they earn the 3 points out of 100 expected
  // below.
  const answers = Object.fromEntries(
    groups.flatMap(({ questions }) => questions.map(({ code, options }) => [code, options[0]?.code ?? ''])),
  );
  await owner.call('nitel.kaydet', { ...period, answers });
  const text = await reportText(owner, NITEL_DEGERLENDIRME_REPORT_CODE, {
    sirket: companyId,
    donem: period.periodId,
  });
  expect(text).toContain('100 puandan 3 puan aldı');
  expect(text).not.toMatch(/[Dd]üzey:? iyi/i);
});
