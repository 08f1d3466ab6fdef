/*
 * Drives the income and expense card against an in-process core whose SQL driver is a fake, so
 * that a click travels through the page bridge and the router to the sample book and back. The
 * helper builds a new company with a restored copy for each test and returns the handles to steer
 * it: one renders the card, one makes later queries fail, and one list records what was asked. The
 * tests settle when the card reads unasked and what stays on screen after a failure or the loss of
 * the copy.
 */
import { screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { renderInKit } from '#kit/testing/kit-frame.tsx';
import { saveWithHistory } from '#main/db/history/save.ts';
import { dataSources } from '#main/db/schema/index.ts';
import { setKaynakTestHooks } from '#main/kaynak/runtime.ts';
import { sampleBook, testCopies } from '#main/testing/sql/book-copy.ts';
import { FakeSqlDriver } from '#main/testing/sql/fake-server.ts';
import { testCore } from '#main/testing/test-core.ts';
import { SqlDriverError } from '#shared/kaynak/sql/errors.ts';
import { connectPage } from '../../../app/testing/bridge.ts';
import { GelirGiderOzetiKarti } from './gelir-gider-ozeti-karti.tsx';

const user = userEvent.setup();

async function linkedCompany() {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const driver = new FakeSqlDriver(sampleBook());
  setKaynakTestHooks(core.router, { driver });
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const period = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  const copies = testCopies(core.database);
  const source = copies.restore(copies.source(companyId), 'sha');
  const readings: unknown[] = [];
  // The payload is noted before it is dispatched, so a reading that goes on to fail is counted
  // too.
  connectPage((name, payload, context) => {
    if (name === 'gelirGider.ozetle') readings.push(payload);
    return core.router.dispatch(name, payload, context);
  });
  // Takes effect from the moment it is called: before show the first reading fails, after it just
  // the later ones.
  const fail = () => {
    driver.beforeQuery = () => Promise.reject(new SqlDriverError('Kopya açılamadı.', 'veritabani'));
  };
  const show = (automatic: boolean) =>
    renderInKit(<GelirGiderOzetiKarti period={period} automatic={automatic} />, owner.user);
  return { copies, source, readings, fail, show };
}

test('the card reads once by itself; a reading that fails later leaves the figures', async () => {
  const { show, readings, fail } = await linkedCompany();
  show(true);
  await screen.findByText('Kopyadan şimdi okundu');
  fail();
  const again = screen.getByRole('button', { name: 'Özeti yeniden oku' });
  // The button is disabled while the job runs, and a click during that time would start nothing.
  await waitFor(() => expect(again).toHaveProperty('disabled', false));
  await user.click(again);
  await screen.findByText('Kopya açılamadı.');
  screen.getByText(/fark 2.749,80/);
  // The unasked reading sends false; the button sends true because figures were already shown.
  expect(readings).toMatchObject([{ zorla: false }, { zorla: true }]);
});

test('an automatic reading that fails is not repeated', async () => {
  const { show, readings, fail } = await linkedCompany();
  fail();
  show(true);
  await screen.findByText('Kopya açılamadı.');
  await waitFor(() => expect(screen.getByRole('button')).toHaveProperty('disabled', false));
  expect(readings).toHaveLength(1);
});

test('otherwise it waits for its button; what was stored outlasts the copy', async () => {
  const { show, readings, copies, source } = await linkedCompany();
  const { unmount } = show(false);
  await screen.findByText(/^Kaynak: Zirve 2025\./);
  // The line about the source appears once both queries have answered, so the list is not empty
  // merely because the card is still loading.
  expect(readings).toEqual([]);
  await user.click(screen.getByRole('button', { name: 'Gelir–gider özetini oku' }));
  await screen.findByText('Kayıtlı özet güncel');
  unmount();

  // Without its backup the source no longer counts as a copy to read, so even an automatic card
  // shows the stored figures and offers no button.
  saveWithHistory(dataSources, { ...source, backupId: null, status: 'taslak' }, copies.repo);
  show(true);
  await screen.findByText(/Zirve kopyası artık hazır görünmüyor/);
  screen.getByText('Kayıttan gösteriliyor');
  expect(screen.queryByRole('button', { name: /oku$/ })).toBeNull();
});
