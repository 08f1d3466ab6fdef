/*
 * Tests the VAT wizards at three levels: the pure conversion between field values and request, the
 * saved results through the core's calls, and the whole page in the rendered app. The first two
 * tests need no database. The others start a test core of their own, so they share no records. The
 * last one follows a purchase from the certificate to the sale of a machine and on to the next
 * purchase, so its steps depend on their order.
 */
import { render, screen, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { emptyWizardState, setFieldValue, valuesOf, type WizardState } from '#kit/wizard/engine/state.ts';
import { validateAll } from '#kit/wizard/engine/validation.ts';
import { saveWithHistory, systemContext } from '#main/db/history/save.ts';
import { incentiveCertificates, incentiveMachines } from '#main/db/schema/index.ts';
import { openIncentives } from '#main/testing/open-incentives.ts';
import { TEST_TIME, testCore } from '#main/testing/test-core.ts';
import { KDV_WIZARDS } from '#shared/tesvik/istisna/kdv/vocabulary.ts';
import { App } from '../../../app/app.tsx';
import { connectPage } from '../../../app/testing/bridge.ts';
import { KDV_SIHIRBAZ_ORNEKLERI } from './examples.ts';
import { buildKdvSihirbazi } from './fields.ts';
import { machineRequest, rowsOfRun } from './machine-rows.tsx';
import { kdvRequestOf, reopened, withCertificate } from './request.ts';

test.each(KDV_WIZARDS)(
  'the example of %s makes a request, and a saved request comes back as it was typed',
  (wizard) => {
    const definition = buildKdvSihirbazi(wizard);
    const empty = emptyWizardState(definition, true);
    const example = Object.entries(KDV_SIHIRBAZ_ORNEKLERI[wizard]);
    // The values go in one after another through the same function that changes a single field,
    // each step building on the state before.
    const filled = example.reduce(
      (state, [key, value]) => setFieldValue(definition, state, key, value),
      empty,
    );
    // Comes before the request, so that an example that no longer fits the fields fails with the
    // list of issues.
    expect(validateAll(definition, filled)).toEqual([]);
    const request = kdvRequestOf(wizard, definition, filled);
    if (!request) throw new Error('Sihirbazın isteği bekleniyordu.');
    const back = reopened(definition, empty, request);
    // A partial match, because the state also holds the fields that the example leaves out. The
    // request is then built again and must be equal, which shows that nothing is lost on the way
    // back.
    expect(valuesOf(back)).toMatchObject(KDV_SIHIRBAZ_ORNEKLERI[wizard]);
    expect(kdvRequestOf(wizard, definition, back)).toEqual(request);
  },
);

test('another certificate takes the place of the first, also where it tells no amount', () => {
  const definition = buildKdvSihirbazi('d13');
  // Only the currency differs between the two certificates. 150_000_000 minor units are
  // 1.500.000,00 in lira; the machine in euro gives no amount to fill in.
  const pick = (state: WizardState, id: string, currency: string) =>
    withCertificate(definition, state, {
      id,
      certificateNo: id,
      machines: [{ amountMinor: 150_000_000, currency }],
    });
  const first = pick(emptyWizardState(definition, true), 'A', 'TRY');
  expect(valuesOf(first)).toMatchObject({ certificateHolder: 'evet', machineAmount: '1.500.000,00' });
  expect(valuesOf(pick(first, 'B', 'EUR'))).toMatchObject({ certificateHolder: 'evet', machineAmount: '' });
  // An amount typed by hand is kept when the certificate changes, whereas the one filled in from
  // the first certificate was emptied above.
  const typed = setFieldValue(definition, first, 'machineAmount', '900.000,00');
  expect(valuesOf(pick(typed, 'B', 'EUR')).machineAmount).toBe('900.000,00');
  // Without a certificate the answer it had given is taken back as well.
  expect(valuesOf(withCertificate(definition, first, undefined)).certificateHolder).toBe('');
});

test('a corrected result takes over the machines of the old one with their events', async () => {
  const core = await testCore({ now: '2026-06-01T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const machine = { description: 'Freze', kind: 'yeni', amountMinor: 100_000_000 } as const;
  const { id: runId } = await owner.call('istisna.kdvKaydet', {
    companyId,
    title: 'Alım',
    input: {
      wizard: 'm13',
      date: '2024-05-10',
      recipient: 'tgb',
      newAmountMinor: 100_000_000,
      rate: 'indirimli10',
    },
    machines: [{ ...machine, purchaseDate: '2024-05-10', inList: true }],
  });
  // Read anew after each change, since the later calls need the current ids, version and machines.
  const list = async () => (await owner.call('istisna.kdvKayitlari', { companyId })).runs;
  const [old] = await list();
  const sold = { eventKind: 'satis', eventDate: '2025-02-10' } as const;
  // Saves the sale on the existing machine, hence its id and version; the other values are sent
  // again unchanged.
  await owner.call('istisna.kdvMakineKaydet', {
    ...machine,
    ...sold,
    companyId,
    runId,
    id: old?.machines[0]?.id,
    version: 1,
    purchaseDate: '2024-05-10',
    inList: true,
  });
  // This second reading holds the sale. The rows made from it below must carry the event into the
  // new result, which is what the test is about.
  const [run] = await list();
  if (!run?.input) throw new Error('Kayıtlı sonucun girdisi bekleniyordu.');
  const { input, title } = run;
  await owner.call('istisna.kdvKaydet', {
    companyId,
    title,
    input,
    machines: rowsOfRun(run).map(machineRequest),
  });
  // The old result is archived only after the new one has been saved, with the version from the
  // last reading.
  await owner.call('istisna.durumDegistir', {
    companyId,
    target: 'kdv',
    id: runId,
    version: run.version,
    status: 'arsiv',
    reason: 'Düzeltildi',
  });
  // The match also compares the length of the array, so the archived result must be gone from the
  // list. The VAT at stake is 10 percent of 1.000.000,00, thus 100000.
  expect(await list()).toMatchObject([
    { machineExposureVat: { value: '100000' }, machines: [{ ...sold, inList: true }] },
  ]);
});

test('a certificate fills in the purchase, and a machine sold too early shows what will be claimed', async () => {
  const core = await testCore({ seeded: true });
  await openIncentives(core);
  const { id: companyId } = await core.request('companies.create', { code: 'ADA', name: 'Ada' });
  // Certificate and machines are written straight to the database, as they are only the starting
  // point and not what is tested.
  const repo = systemContext(core.database.db, TEST_TIME);
  const { id: certificateId } = saveWithHistory(
    incentiveCertificates,
    {
      companyId,
      certificateNo: '512',
      investmentMinor: 1,
      contributionRate: '0.3',
      discountRate: '0.6',
      regime: '9903',
    },
    repo,
  );
  const machine = { companyId, certificateId, origin: 'yerli', invoiceDate: '2025-06-02' } as const;
  saveWithHistory(incentiveMachines, { ...machine, description: 'Pres', amountMinor: 150_000_000 }, repo);
  // The second machine is in euro and must stay out of the amount: the field is expected to show
  // the 1.500.000,00 of the first one alone.
  saveWithHistory(
    incentiveMachines,
    { ...machine, description: 'Robot', amountMinor: 9_000_000, currency: 'EUR' },
    repo,
  );
  // Connects the page to the test core's router. This and the address come before the rendering,
  // so that the app's first calls are answered and it opens on the d13 wizard.
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = '/tesvik/istisna/kdv?sihirbaz=d13';
  render(<App />);
  const user = userEvent.setup();
  const input = (label: RegExp) => screen.findByLabelText(label, { selector: '[data-wizard] input' });
  const choose = async (field: string, option: string) => {
    // Matches only the beginning of the label, so text after it does not matter; the selector
    // keeps to the combobox of that name.
    await user.click(await screen.findByLabelText(new RegExp(`^${field}`), { selector: '[role=combobox]' }));
    await user.click(await screen.findByRole('option', { name: option }));
  };

  // With all steps on one page, the fields below can be reached without moving from step to step.
  await user.click(await screen.findByText('Tek sayfa kipine geç'));
  await choose('Yatırım teşvik belgesi', '512');
  expect(await input(/^Belge kapsamındaki makine/)).toHaveProperty('value', '1.500.000,00');
  // Who comes back finds the certificate as well as the fields, and no example takes their place before.
  await user.click(screen.getByRole('tab', { name: 'Kayıtlı sonuçlar' }));
  // The page renders the runner only under its own tab, so coming back mounts a new one, which has
  // to offer the stored draft.
  await user.click(screen.getByRole('tab', { name: 'Sihirbaz' }));
  const resume = await screen.findByText('Kaldığım yerden devam et');
  expect(screen.getByRole('button', { name: 'Örnekle doldur' })).toHaveProperty('disabled', true);
  await user.click(resume);
  expect(screen.getByLabelText(/^Yatırım teşvik belgesi/, { selector: '[role=combobox]' }).textContent).toBe(
    '512',
  );
  await user.type(await input(/^Alış tarihi/), '2025-06-02');
  // Three questions remain to be answered; the one about holding a certificate was already set to
  // 'evet' by the choice of the certificate.
  for (const question of ['Alım, belgenin', 'Alınanlar belgenin', 'Yatırım, belgede'])
    await choose(question, 'Evet');
  await user.click(screen.getByText('Hesapla'));
  await screen.findByText('Sonucun ayrıntısı');
  await user.type(screen.getByLabelText(/^Kayıt adı/), 'Pres hattı');
  await user.click(screen.getByText('Kaydet'));
  await screen.findByText(/^KDV sonucu kaydedildi/);

  await user.click(screen.getByRole('tab', { name: 'Kayıtlı sonuçlar' }));
  const row = (await screen.findByText('Pres')).closest('tr');
  // The key without an opened id is that of a new purchase. Saving must have removed its draft, or
  // the next purchase would begin with the old entries.
  const place = { wizardKey: buildKdvSihirbazi('d13').key, companyId };
  expect(await core.request('veriAkisi.taslakBul', place)).toBeNull();
  if (!row) throw new Error('Makinenin satırı bekleniyordu.');
  await user.click(within(row).getByRole('button', { name: 'Satır eylemleri' }));
  await user.click(await screen.findByText('Olay kaydet'));
  const form = within(await screen.findByRole('dialog'));
  await user.click(form.getByLabelText('Olay'));
  await user.click(await screen.findByRole('option', { name: 'Satış' }));
  // The sale is less than seven months after the purchase of 2025-06-02, early enough for the VAT
  // to be claimed.
  await user.type(form.getByLabelText('Olay tarihi'), '2025-12-31');
  await user.click(form.getByText('Kaydet'));
  // 20 percent of 1.500.000,00. The amount may stand in more than one place, so one match or more
  // will do.
  expect((await screen.findAllByText('300.000,00 ₺')).length).toBeGreaterThan(0);

  // The next purchase begins with the whole list again.
  await user.click(screen.getByRole('tab', { name: 'Sihirbaz' }));
  // No certificate is chosen yet in the new wizard, so the warning must not be there; this makes
  // the check after the choice meaningful.
  expect(screen.queryByText(/önce kaydedilen alımlarda/)).toBeNull();
  await choose('Yatırım teşvik belgesi', '512');
  // Description and date of the machine now match one in the saved result, so the warning names it
  // with its amount and the title given when saving.
  await screen.findByText(/Pres \(1\.500\.000,00 ₺, “Pres hattı”\)/);
});
