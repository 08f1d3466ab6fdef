/*
 * Moves old questionnaire answers into company profiles and checks each outcome: created,
 * completed, left alone and skipped. The companies differ in what their answer holds and in
 * whether a profile was typed in beforehand. A second run over the same data must then find
 * nothing to do.
 */
import { expect, test } from 'vitest';
import { saveWithHistory } from '../../db/history/save.ts';
import { auditRiskAnswers } from '../../db/schema/index.ts';
import { getCompanyProfile, saveCompanyProfile } from '../../db/stores/sirket/company-profile.ts';
import { testBooks } from '../../testing/test-books.ts';
import { eskiProfilYanitlariniTasi } from './old-profile-answers.ts';

test('old answers fill what a profile lacks, once; what is unusable or known already stays out', () => {
  const { db, at, company } = testBooks();
  // A text payload is stored as it is, so '{' reaches the migration as broken JSON.
  const answer = (code: string, payload: unknown) => {
    const { id: companyId } = company(code);
    const payloadJson = typeof payload === 'string' ? payload : JSON.stringify(payload);
    const row = { companyId, periodLabel: 'genel', kind: 'profil', payloadJson };
    return { companyId, answerId: saveWithHistory(auditRiskAnswers, row, at(0)).id };
  };
  // 2.5 is no whole number: that field alone is lost, and the date still moves.
  const fresh = answer('YENI', { foundedOn: '2019-03-01', sameOwnerCompanyCount: 2.5 });
  const byHand = answer('ELLE', {
    foundedOn: '2001-01-01',
    sameOwnerCompanyCount: 9,
    previousIzahRejected: 'hayir',
  });
  const whole = answer('TAM', { foundedOn: '2001-01-01' });
  // In turn: a value outside the enum beside a number sent as text, unreadable JSON, and a date in
  // the future. Nothing usable remains of them, so no profile may arise.
  const unusable = [
    answer('BILMEZ', { previousIzahRejected: 'bilinmiyor', sameOwnerCompanyCount: '3' }),
    answer('BOZUK', '{'),
    answer('YARIN', { foundedOn: '2062-01-01' }),
  ];
  const typed = { foundedOn: null, sameOwnerCompanyCount: 1, previousIzahRejected: 'bilinmiyor' } as const;
  saveCompanyProfile(at(1), { ...typed, companyId: byHand.companyId }, null, 'Elle');
  saveCompanyProfile(at(1), { ...typed, companyId: whole.companyId, foundedOn: '2020-05-05' }, null, 'Elle');

  expect(eskiProfilYanitlariniTasi(at(2))).toEqual({ olusturulan: 1, tamamlanan: 1 });
  expect(getCompanyProfile(db, fresh.companyId)).toMatchObject({
    foundedOn: '2019-03-01',
    sameOwnerCompanyCount: null,
    migratedFrom: fresh.answerId,
  });
  // The typed count 1 beats the old 9, while the empty date and 'bilinmiyor' are gaps that the old
  // answer fills.
  expect(getCompanyProfile(db, byHand.companyId)).toMatchObject({
    foundedOn: '2001-01-01',
    sameOwnerCompanyCount: 1,
    previousIzahRejected: 'hayir',
    migratedFrom: byHand.answerId,
  });
  // The only old fact, a date, was known already, so the profile isn't even saved again.
  expect(getCompanyProfile(db, whole.companyId)).toMatchObject({ version: 1, migratedFrom: null });
  for (const { companyId } of unusable) expect(getCompanyProfile(db, companyId)).toBeUndefined();
  expect(eskiProfilYanitlariniTasi(at(3))).toEqual({ olusturulan: 0, tamamlanan: 0 });
});
