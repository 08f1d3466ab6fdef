/*
 * Checks that a job started through the scheduler of the runtime leaves the temporary company's
 * context before it makes an id.
 */
import { expect, test } from 'vitest';
import { GECICI_ID_ISARETI } from '#shared/contracts/temporary-company.ts';
import { newId, runWithGeciciKimlik } from '../db/ids.ts';
import { testCore } from '../testing/test-core.ts';

test('a job that a call of the temporary company starts makes ordinary ids', async () => {
  const { scheduler } = (await testCore()).yonetim;
  // The job returns the id itself, so runNow's message shows it.
  scheduler.register({ id: 'deneme', title: 'Deneme', intervalMinutes: 1, run: async () => newId() });
  const { message } = await runWithGeciciKimlik(() => scheduler.runNow('deneme'));
  expect(message).not.toContain(GECICI_ID_ISARETI);
});
