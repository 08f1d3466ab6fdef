/*
 * Asks for the suggestion on three runs of one company whose stored checks differ: a readable
 * code, no check at all and a code of the wrong type. The last two must be refused with different
 * reasons.
 */
import { expect, test } from 'vitest';
import { newId } from '../../db/ids.ts';
import { insertRows } from '../../db/record-table.ts';
import { dataQualityChecks } from '../../db/schema/index.ts';
import { testBooks } from '../../testing/test-books.ts';
import { TEST_TIME, testCore } from '../../testing/test-core.ts';

test('the activity code of a declaration is offered for the company card, or the reason why not', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const { db, company, period, mizan, run } = testBooks(core.database);
  const ada = company('ADA');
  // Each call takes another year and thus a period and trial balance of its own. Without
  // detailJson no check row is stored, which stands for a line that wasn't read.
  const offer = (year: number, detailJson?: string) => {
    const trialBalance = mizan(period(ada.id, year), 0, { sourceLabel: 'KVB' });
    const check = { checkCode: 'FAALIYET_KODU', severity: 'INFO', passed: true, message: '' } as const;
    if (detailJson)
      insertRows(db, dataQualityChecks, [
        { ...check, id: newId(), trialBalanceId: trialBalance.id, detailJson, createdAt: TEST_TIME },
      ]);
    return owner.call('sektor.beyannameNaceOnerisi', { runId: run(trialBalance).id });
  };
  expect(await offer(2025, '{"faaliyetKodu":"620101"}')).toMatchObject({
    available: true,
    companyId: ada.id,
    suggestion: { code: '62.01.01', detail: 'Beyanname · KVB · çalıştırma #1', confidence: 'orta' },
  });
  const refusal = (words: string) => ({ available: false, reason: expect.stringContaining(words) });
  expect(await offer(2024)).toMatchObject(refusal('satırı okunmadı'));
  // The code is a JSON number here, not text, so it is refused for its form and not as unread.
  expect(await offer(2023, '{"faaliyetKodu":620101}')).toMatchObject(refusal('NACE kodu biçiminde değil'));
});
