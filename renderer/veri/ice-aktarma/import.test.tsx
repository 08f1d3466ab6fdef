/*
 * Drives the whole wizard through its rendered page against a test core with a database, to check
 * what is written and recorded when one of the calls fails. `atLastStep` uploads a file and walks
 * to the last step; each test then names the operations to refuse, presses the buttons and
 * compares the runs left in the database.
 */
import { screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test, vi } from 'vitest';
import { renderInKit } from '#kit/testing/kit-frame.tsx';
import { testBooks } from '#main/testing/test-books.ts';
import { testCore } from '#main/testing/test-core.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { connectPage } from '../../app/testing/bridge.ts';
import { StandartIceAktarma } from './standart-ice-aktarma.tsx';
import { DEMO_IMPORT_SPEC } from './standart-ice-aktarma-demo.tsx';

const user = userEvent.setup();
const press = async (name: string) => user.click(await screen.findByRole('button', { name }));

async function atLastStep(onApply: () => Promise<void>) {
  const core = await testCore();
  const companyId = testBooks(core.database).company('ADA').id;
  const owner = await core.signedIn('sahip');
  await owner.call('veriAkisi.islemler', { companyId });
  const refused = new Set<string>();
  // `delete` returns true just when the name was in the set, so a refused operation fails once and
  // the next call of the same name reaches the router.
  connectPage(async (name, payload) =>
    refused.delete(name)
      ? { ok: false, error: new ZvError('DOGRULAMA', `${name} olmadı.`).toShape() }
      : core.router.dispatch(name, payload),
  );
  const labels = { companyLabel: 'Ada', periodKey: '2026', periodLabel: '2026' };
  renderInKit(
    <StandartIceAktarma spec={DEMO_IMPORT_SPEC} companyId={companyId} {...labels} onApply={onApply} />,
  );
  // The third row repeats the second, so three rows are read and two are applied.
  const csv = 'Belge no;Tarih;Tutar\nA1;05.01.2026;1.250,50\nA2;06.01.2026;100\nA2;06.01.2026;100';
  await user.upload(screen.getByLabelText('CSV dosyası'), new File([csv], 'odemeler.csv'));
  await screen.findByText('odemeler.csv');
  // Six moves lead from the first of seven steps to the last. The wait matters at the rows step,
  // where the button stays disabled until the history answer is in; a click before that would do
  // nothing.
  for (let step = 0; step < 6; step++) {
    await vi.waitFor(() =>
      expect(screen.getByRole('button', { name: 'İleri' })).toHaveProperty('disabled', false),
    );
    await press('İleri');
  }
  // Asks the core directly, past the bridge, so `refused` can't touch this reading.
  const statuses = async () =>
    (await owner.call('veriAkisi.islemler', { companyId })).map(({ status }) => status);
  return { refused, statuses };
}

test('a record that failed is made again without writing the rows again', async () => {
  const onApply = vi.fn(async () => {});
  const { refused, statuses } = await atLastStep(onApply);
  refused.add('veriAkisi.islemKaydet');
  await press('Uygula');
  await press('Özeti yeniden kaydet');
  await screen.findByText('3 dolu satır okundu; 2 satır uygulandı.');
  // The second press sent the record alone: the rows had been written by the first.
  expect(onApply).toHaveBeenCalledTimes(1);
  expect(await statuses()).toEqual(['uygulandi']);
});

test('nothing is written that could not be recorded, and what could not be written may be tried again', async () => {
  // The rejection is used up by the first call of `onApply`. That call comes with the second
  // press, since the first is stopped at the reservation.
  const onApply = vi.fn(async () => {}).mockRejectedValueOnce(new ZvError('AY_KAPALI', 'Ay kapalı.'));
  const { refused, statuses } = await atLastStep(onApply);
  refused.add('veriAkisi.islemAyir');
  await press('Uygula');
  await screen.findByText('veriAkisi.islemAyir olmadı.');
  expect(onApply).not.toHaveBeenCalled();
  await press('Uygula');
  await screen.findByText('Ay kapalı.');
  await press('Uygula');
  await screen.findByText('3 dolu satır okundu; 2 satır uygulandı.');
  // The refused reservation left no run, the failed writing left a cancelled one, and the third
  // press an applied one. Sorting keeps the order of the list out of the test.
  expect((await statuses()).toSorted()).toEqual(['iptal', 'uygulandi']);
});
