/*
 * Runs the whole app against a test core, so a screen and the calls made directly by the owner
 * work on the same data. Tests mostly prepare records through owner.call, open a route, act as a
 * user would and then check the screen or read the result back through a call. investor gives the
 * bare setup and certified adds a company with one certificate. Amounts in calls are in minor
 * units, while the imported lists hold them in Turkish notation.
 */
import { render, screen, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test, vi } from 'vitest';
import { testCore } from '#main/testing/test-core.ts';
import { vergiHesapIstegiSchema } from '#shared/vergi/requests.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';

/** A user of the investment screens, and how he opens one. */
async function investor() {
  // The fixed time keeps the core's idea of today in June 2026, after the quarter and the invoice
  // dates used below.
  const core = await testCore({ seeded: true, now: '2026-06-15T09:00:00.000Z' });
  const owner = await core.signedIn('sahip');
  // The tesvik menu group is switched on before a page opens, as the tests go to its screens.
  await owner.call('menu.update', { groupId: 'tesvik', enabled: true });
  // The bridge and the hash are set before rendering, because the app needs both from its first
  // render on.
  const open = (route: string) => {
    connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
    window.location.hash = route;
    return render(<App />);
  };
  return { owner, open };
}

/** One whose company has a certificate. */
async function certified() {
  // Certificate 512 has 9.000.000 × 0.3 = 2.700.000 of contribution, far more than the tests use
  // up, so the pool's size doesn't limit the results.
  const { owner, open } = await investor();
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const { id: certificateId } = await owner.call('tesvik.certificateAdd', {
    companyId,
    certificateNo: '512',
    investmentMinor: 9_000_000_00,
    contributionRate: '0.3',
    discountRate: '0.6',
    applicationDate: '2025-09-01',
    issueDate: '2025-10-06',
  });
  return { owner, open, companyId, certificateId };
}

test('a realised quarter goes from the reduced corporate tax into the ledger, and its year, though it adds nothing', async () => {
  const { owner, open, companyId, certificateId: belgeId } = await certified();
  const user = userEvent.setup();
  // The quarter goes first. The year then comes with the same profit of 1.250.000 and finds its
  // use already in the ledger, which is why it adds 0.
  for (const donem of ['2026-Q1', '2026']) {
    const { id: kayit } = await owner.call('vergiHesap.kaydet', {
      companyId,
      title: donem,
      hesap: vergiHesapIstegiSchema.parse({
        arac: 'indirimliKv',
        girdi: {
          yil: 2026,
          donem,
          senaryo: 'gerceklesen',
          kurumlar: { ticariBilancoKariMinor: 4_000_000_00 },
          donemKazanci: { yatirimMinor: 1_250_000_00 },
          belgeler: [{ belgeId }],
        },
      }),
    });
    const page = open(`/uyum/hesap/indirimli-kv?kayit=${kayit}`);
    await user.click(await screen.findByRole('button', { name: 'Deftere yaz' }));
    // Waits for the changed button, so the write has ended before the page goes and the ledger is
    // read.
    await screen.findByRole('button', { name: 'Yazıldı' });
    page.unmount();
  }
  const { uses } = await owner.call('tesvik.ledger', { companyId });
  // 187.500 is 15 percent of 1.250.000: the discount rate 0.6 times a corporate tax of 25 percent.
  // The default sort compares the pairs as text, and the comma after 2026 comes before the hyphen
  // of 2026-Q1.
  expect(uses.map(({ period, usedContributionMinor }) => [period, usedContributionMinor]).sort()).toEqual([
    ['2026', 0],
    ['2026-Q1', 187_500_00],
  ]);
  // The year's entry of 0 must not hide its profit: the context still reports the whole 1.250.000
  // for the investment.
  expect(await owner.call('indirimliKv.baglam', { companyId, yil: 2026, donem: '2026' })).toMatchObject({
    kazancYatirim: { amountMinor: 1_250_000_00 },
    kazancDiger: null,
  });
});

/** Takes a list of invoices into the certificate that is open. */
async function importList(user: ReturnType<typeof userEvent.setup>, lines: readonly string[]) {
  await user.click(await screen.findByRole('button', { name: 'Dosyadan aktar' }));
  const file = new File([lines.join('\n')], 'liste.csv');
  await user.upload(await screen.findByLabelText('CSV dosyası'), file);
  // The wizard has six steps before “Uygula”. Each time the button must first become enabled,
  // since a click on a disabled one would do nothing and the count would be off.
  for (let step = 0; step < 6; step++) {
    const next = await screen.findByRole('button', { name: 'İleri' });
    await vi.waitFor(() => expect(next).toHaveProperty('disabled', false));
    await user.click(next);
  }
  await user.click(await screen.findByRole('button', { name: 'Uygula' }));
  // Both the file field and the button have to be gone before the import counts as finished;
  // callers read the spendings right afterwards.
  await vi.waitFor(() => expect(screen.queryByLabelText('CSV dosyası')).toBeNull());
  await vi.waitFor(() => expect(screen.queryByRole('button', { name: 'Uygula' })).toBeNull());
}

test('of one list with the invoices of two certificates each takes its own', async () => {
  const { owner, open, companyId, certificateId } = await certified();
  const { id: otherId } = await owner.call('tesvik.certificateAdd', {
    companyId,
    certificateNo: '513',
    investmentMinor: 9_000_000_00,
    contributionRate: '0.2',
    discountRate: '0.6',
  });
  const user = userEvent.setup();
  // The same list goes into both certificates, so only its last column can tell that 700 belongs
  // to 512 and 900 to 513.
  const list = [
    'Fatura Tarihi;Fatura No;Matrah;Teşvik belge no',
    '04.01.2026;A1;700;512',
    '05.01.2026;A2;900;513',
  ];
  for (const [id, spent] of [
    [certificateId, 700_00],
    [otherId, 900_00],
  ] as const) {
    const page = open(`/tesvik/belgeler?belge=${id}`);
    await importList(user, list);
    // Without this the next pass would render a second app beside the first, and the queries by
    // role would find two of the same button.
    page.unmount();
    const { spendings } = await owner.call('tesvik.spendings', { companyId, certificateId: id });
    expect(spendings.map(({ amountMinor }) => amountMinor)).toEqual([spent]);
  }
});

test('a list of spendings that comes again with more in it adds only what is new', async () => {
  const { owner, open, companyId, certificateId } = await certified();
  const bought = { companyId, certificateId, amountMinor: 700_00, description: 'Kompresör' };
  const { id: spendingId } = await owner.call('tesvik.spendingAdd', {
    ...bought,
    spentOn: '2026-01-04',
    kind: 'makine',
  });
  // The spending was entered without an invoice number. The machine linked to it carries A0, which
  // is how the list's first row can be recognised as already known.
  await owner.call('tesvikYasam.machineSave', { ...bought, invoiceNo: 'A0', spendingId });
  open(`/tesvik/belgeler?belge=${certificateId}`);
  const user = userEvent.setup();
  const bring = async (rows: readonly string[]) => {
    await importList(user, ['Fatura Tarihi;Fatura No;Açıklama;Matrah;KDV;Toplam;Para birimi', ...rows]);
    const { spendings } = await owner.call('tesvik.spendings', { companyId, certificateId });
    return spendings.map(({ amountMinor, description }) => [amountMinor, description]).toSorted();
  };
  // The first row repeats the known purchase under another description, and the second has
  // thousands and decimals: 1.250,50 has to arrive as 1_250_50.
  const first = [
    '04.01.2026;A0;Hava kompresörü;700;140;840;TL',
    '05.01.2026;A1;Pres;1.250,50;250,10;1.500,60;TL',
    '06.01.2026;A2;Vinç;100;20;120;TL',
  ];
  // In the order of a text sort: 10000, 125050, 70000. The known purchase keeps its own
  // description and gets no invoice number added.
  const known = [
    [100_00, 'Vinç · A2'],
    [1_250_50, 'Pres · A1'],
    [700_00, 'Kompresör'],
  ];
  expect(await bring(first)).toEqual(known);
  // The second round repeats three rows and brings two. A3 is added, while A4 is in EUR and stays
  // out. 90000 sorts after 70000, so the new row stands last.
  expect(
    await bring([...first, '07.01.2026;A3;Vinç;900;180;1.080;TL', '08.01.2026;A4;Torna;300;60;360;EUR']),
  ).toEqual([...known, [900_00, 'Vinç · A3']]);
});

test('a list of all companies names them, and its archived records don’t keep it from being exported', async () => {
  const { owner, open } = await investor();
  for (const name of ['Ada', 'Deniz']) {
    const { id: companyId } = await owner.call('companies.create', { code: name, name });
    const values = {
      companyId,
      regime: 'tgb_4691',
      incomeYear: 2025,
      fundYear: 2026,
      sourceAmountMinor: 10_000_000_00,
    } as const;
    const { id, version } = await owner.call('giris.yukumlulukKaydet', {
      ...values,
      label: '2025 Ar-Ge indirimi',
    });
    const status = {
      companyId,
      target: 'yukumluluk',
      id,
      version,
      status: 'arsiv',
      reason: 'Yanlış kayıt',
    } as const;
    // Only one of the two is archived, so the list has to show an archived and a live record
    // together.
    if (name === 'Deniz') await owner.call('giris.durumDegistir', status);
  }
  // Chooses all companies as the stored context of this user. It has to be there before the app
  // opens, which reads it at the start.
  localStorage.setItem(`zv.baglam.${owner.user.id}`, JSON.stringify({ companyId: 'tumu' }));
  open('/tesvik/girisim/sermaye-yukumlulugu?arsiv=true');
  // A row's name joins its cells in order, so the leading Deniz also shows that the company comes
  // first. Once this row is there, the other company's can be looked up without waiting.
  const row = await screen.findByRole('row', { name: /^Deniz.*2025 Ar-Ge indirimi.*Arşivde/ });
  const headings = [...(row.closest('table')?.querySelectorAll('th') ?? [])].map(
    ({ textContent }) => textContent,
  );
  expect(headings[0]).toContain('Şirket');
  screen.getByRole('row', { name: /^Ada/ });
});

test('the investments’ life cycle tells of plans that no certificate has yet', async () => {
  const { owner, open, companyId } = await certified();
  // The assessment is saved without a certificate, although the company has one, so it must count
  // as not yet tied to any.
  await owner.call('tesvikYasam.assessmentSave', { companyId, title: 'Depo' });
  open('/tesvik/yasam-dongusu');
  await screen.findByText(/^1 başvuru öncesi değerlendirme henüz bir belgeye bağlanmadı/);
});

test('a machine is found among the spendings however many came after it', async () => {
  const { owner, open, companyId, certificateId } = await certified();
  const spend = (spentOn: string, kind: 'makine' | 'diger', description: string) =>
    owner.call('tesvik.spendingAdd', {
      companyId,
      certificateId,
      spentOn,
      kind,
      description,
      amountMinor: 700_00,
    });
  // The machine is the oldest of 101 spendings. A list cut off at the newest hundred would lose
  // it, and the button with its name wouldn't appear.
  await spend('2025-11-01', 'makine', 'Pres');
  for (let no = 0; no < 100; no++) await spend('2026-01-05', 'diger', `Kablo ${no}`);
  open('/tesvik/yasam-dongusu?sekme=makineler');
  await screen.findByRole('button', { name: 'Listeye ekle: Pres' });
});

test('a machine can be added to the spendings beside a building and another machine of its price', async () => {
  const { owner, open, companyId, certificateId } = await certified();
  const bought = { companyId, certificateId, amountMinor: 700_00 };
  const spent = { ...bought, spentOn: '2026-01-04' };
  // Building and machine share price and date, and the machine's spending is already taken by the
  // first lathe. The second lathe has no spendingId, so neither of the two may pass for its own,
  // and the action must still be offered.
  await owner.call('tesvik.spendingAdd', { ...spent, kind: 'bina' });
  const { id: spendingId } = await owner.call('tesvik.spendingAdd', { ...spent, kind: 'makine' });
  const machine = { ...bought, invoiceDate: '2026-01-04' };
  await owner.call('tesvikYasam.machineSave', { ...machine, description: 'Tezgâh 1', spendingId });
  await owner.call('tesvikYasam.machineSave', { ...machine, description: 'Tezgâh 2' });
  open('/tesvik/yasam-dongusu?sekme=makineler');
  const row = await screen.findByRole('row', { name: /Tezgâh 2/ });
  await userEvent.click(within(row).getByRole('button', { name: 'Satır eylemleri' }));
  await screen.findByRole('menuitem', { name: 'Harcamalara ekle' });
});

test('a return’s guide says that it was made for another amount than stands in the field now', async () => {
  const { open } = await certified();
  open('/tesvik/katki-defteri?sekme=rehber');
  const base = await screen.findByLabelText('Kümülatif matrah');
  await userEvent.type(base, '1.000,00');
  await userEvent.click(screen.getByRole('button', { name: 'Rehberi hazırla' }));
  await screen.findByRole('columnheader', { name: 'Beyanname alanı' });
  expect(screen.queryByText(/^Girdiler değişti/)).toBeNull();
  // One more character makes the field differ from the amount that the guide was made for. The
  // notice is then looked up without waiting, so it must appear with the change itself and not
  // after a new request.
  await userEvent.type(base, '0');
  screen.getByText(/^Girdiler değişti/);
});
