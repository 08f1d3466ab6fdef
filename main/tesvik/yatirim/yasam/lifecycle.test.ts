/*
 * Drives the lifecycle operations through a test core, as a signed-in user calls them, and checks
 * what they refuse, what they return and how the views read afterwards. Every test starts from
 * investment(), which builds a fresh core with a fixed clock, one company and one certificate, and
 * hands back short helpers bound to these. Records are versioned, so a test passes on the row that
 * the last call returned, or counts the versions itself. Refusals are matched by their message or
 * by the path of the field at fault.
 */
import { expect, test } from 'vitest';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { TESVIK_LIFECYCLE_REPORT_CODE } from '#shared/tesvik/veri/report-code.ts';
import { testCore } from '../../../testing/test-core.ts';
import { reportText } from '../../../testing/test-reports.ts';

const REASON = 'Kayıt hatası';
/**
 * Amounts are whole minor units, and the last underscore sets off the two decimals: 10_000_000_00
 * is 10,000,000.00.
 */
const RATES = { investmentMinor: 10_000_000_00, contributionRate: '0.300000', discountRate: '0.600000' };

/**
 * The clock stands at 2026-06-01 throughout. End dates, the year of a plan without a date and the
 * warnings are all judged against it, so moving it changes what several tests expect.
 */
async function investment() {
  const core = await testCore({ now: '2026-06-01T09:00:00.000Z' });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  // What a test passes in `rest` is spread last and so wins over the defaults.
  const add = (certificateNo: string, rest: Partial<OperationInput<'tesvik.certificateAdd'>> = {}) =>
    owner.call('tesvik.certificateAdd', { companyId, certificateNo, ...RATES, ...rest });
  const certificate = await add('512');
  const here = { companyId, certificateId: certificate.id };
  const event = (
    kind: OperationInput<'tesvikYasam.eventAdd'>['kind'],
    rest: Partial<OperationInput<'tesvikYasam.eventAdd'>> = {},
  ) => owner.call('tesvikYasam.eventAdd', { ...here, kind, eventDate: '2026-03-02', ...rest });
  // A function and not a value, because each test compares the view before and after a change and
  // needs a new read each time.
  const view = () => owner.call('tesvikYasam.detail', here);
  // Id and version come from the row that is handed in. To bring a record back, a test therefore
  // passes the row that its cancellation returned, not the one that was first saved.
  const cancel = <Saved extends { id: string; version: number }>({ id, version }: Saved) =>
    ({ companyId, id, version, status: 'iptal', reason: REASON }) as const;
  const restore = <Saved extends { id: string; version: number }>({ id, version }: Saved) =>
    ({ companyId, id, version, status: 'aktif', reason: REASON }) as const;
  // The version is given by hand: a new certificate is at 1, and its first change of status takes
  // it to 2.
  const setCertificate = (status: 'iptal' | 'arsiv', version: number) =>
    owner.call('tesvik.certificateStatus', {
      companyId,
      id: certificate.id,
      version,
      status,
      reason: REASON,
    });
  return { core, owner, companyId, certificate, here, add, event, view, cancel, restore, setCertificate };
}

const MACHINE = { description: 'Pres', amountMinor: 300_00 };

test('a cancelled certificate takes its cancellation and nothing else, an archived one not even that', async () => {
  const { owner, here, event, setCertificate, cancel, restore } = await investment();
  const machine = await owner.call('tesvikYasam.machineSave', { ...here, ...MACHINE });
  // The machine is cancelled while the certificate is still open, so that its return can be tried
  // once the certificate is cancelled.
  const cancelled = await owner.call('tesvikYasam.machineStatus', cancel(machine));
  await setCertificate('iptal', 1);
  const refusal = 'yalnız iptal kararı ve geri alma olayı eklenebilir';
  // Confirmation needs both an official reference and an official date. Only the reference is
  // given here, so the event is saved unconfirmed.
  expect((await event('iptal_karari', { officialRef: '9' })).officialConfirmed).toBe(false);
  await expect(event('revizyon')).rejects.toThrow(refusal);
  await expect(owner.call('tesvikYasam.machineSave', { ...here, ...MACHINE })).rejects.toThrow(refusal);
  // Bringing a record back is held to the same rule as adding one; otherwise a cancelled
  // certificate could still gain an active machine.
  await expect(owner.call('tesvikYasam.machineStatus', restore(cancelled))).rejects.toThrow(refusal);
  await setCertificate('arsiv', 2);
  // A cancelled certificate would have taken this kind of event, so the refusal comes from the
  // archive alone.
  await expect(event('geri_alma')).rejects.toThrow('Arşivdeki belgeye kayıt eklenemez');
});

test('an item of the preparation list is marked once, and its cancelled mark comes back only in its place', async () => {
  const { owner, event, view, cancel, restore } = await investment();
  const mark = { itemCode: 'yerli_liste' };
  const first = await event('etuys_hazir', mark);
  expect((await view()).etuys).toMatchObject({ readyCount: 1 });
  // Matches the refusal by the field it names, which is the same for a second mark and for a
  // returning one.
  const twice = { details: { issues: [{ path: 'itemCode' }] } };
  await expect(event('etuys_hazir', mark)).rejects.toMatchObject(twice);
  const cancelled = await owner.call('tesvikYasam.eventStatus', cancel(first));
  // Cancelling the first mark freed the item, so it can be marked again. From here on the old mark
  // has no place to return to: restoring it would leave two active marks for one item.
  await event('etuys_hazir', mark);
  await expect(owner.call('tesvikYasam.eventStatus', restore(cancelled))).rejects.toMatchObject(twice);
});

test('a record is corrected under its own certificate, with the spendings of that one', async () => {
  const { owner, companyId, here, add } = await investment();
  const machine = await owner.call('tesvikYasam.machineSave', {
    ...here,
    ...MACHINE,
    currency: 'TRY',
    amountTryMinor: 5,
  });
  // A separate lira amount is not kept for a record that is already in TRY: 5 goes in and null
  // comes back.
  expect(machine.amountTryMinor).toBeNull();
  const other = { companyId, certificateId: (await add('513')).id };
  const { id, version } = machine;
  // The machine belongs to certificate 512 and is saved here under 513. Both are of one company,
  // so ownership alone would let it through; the comparison of certificates in saveMember refuses
  // it.
  await expect(owner.call('tesvikYasam.machineSave', { ...other, ...MACHINE, id, version })).rejects.toThrow(
    'Makine kalemi bu belgede bulunamadı.',
  );
  // The spending lies under 513, so a machine of 512 may not name it although the company is the
  // same.
  const spending = await owner.call('tesvik.spendingAdd', {
    ...other,
    spentOn: '2026-02-01',
    amountMinor: 1,
    kind: 'makine',
  });
  await expect(
    owner.call('tesvikYasam.machineSave', { ...here, ...MACHINE, spendingId: spending.id }),
  ).rejects.toMatchObject({ details: { issues: [{ path: 'spendingId' }] } });
});

test('a certificate has one active workflow for each support; its links name records of the company', async () => {
  const { owner, companyId, here, view, cancel, restore, setCertificate } = await investment();
  const workflow = { ...here, supportType: 'sgk_isveren', earnedMinor: 700_00 } as const;
  const first = await owner.call('tesvikYasam.supportSave', workflow);
  await expect(owner.call('tesvikYasam.supportSave', workflow)).rejects.toThrow('zaten etkin');
  const { id, version } = first;
  // The type is compared with the stored record before other workflows are looked at, so the
  // message is about the change of type.
  await expect(
    owner.call('tesvikYasam.supportSave', { ...workflow, id, version, supportType: 'faiz_destegi' }),
  ).rejects.toThrow('Destek türü sonradan değiştirilemez');

  const cancelled = await owner.call('tesvikYasam.supportStatus', cancel(first));
  // The cancelled workflow no longer takes up the place of its support type, so a second one is
  // accepted. That in turn blocks the return of the first.
  const second = await owner.call('tesvikYasam.supportSave', { ...workflow, earnedMinor: 900_00 });
  await expect(owner.call('tesvikYasam.supportStatus', restore(cancelled))).rejects.toThrow('zaten etkin');

  const other = await owner.call('companies.create', { code: 'BOR', name: 'Bora' });
  // The reference is the id of a company. No payroll calculation has it, so the link below is
  // refused at refId.
  const link = { companyId, supportId: second.id, refId: other.id, refLabel: 'Mart bordrosu' };
  await expect(owner.call('tesvikYasam.linkAdd', { ...link, kind: 'bordro' })).rejects.toMatchObject({
    details: { issues: [{ path: 'refId' }] },
  });
  // Links are still accepted after this, unlike machines or most events: a support needs only to
  // be active itself.
  await setCertificate('iptal', 1);
  // This kind has no table behind it, so the id that was sent along is dropped and the link stands
  // by its label alone.
  expect(await owner.call('tesvikYasam.linkAdd', { ...link, kind: 'diger' })).toMatchObject({
    refTable: null,
    refId: null,
  });
  const { supports, supportTotals, cancelledSupports } = await view();
  expect(supports.map(({ record, links }) => [record.id, links.length])).toEqual([[second.id, 1]]);
  // Only the active workflow is summed: 900_00 minor units read as 900, and the 700.00 of the
  // cancelled one is left out.
  expect([supportTotals.earned.value, cancelledSupports.length]).toEqual(['900', 1]);
});

test('the application comes from its event, then the certificate, then an assessment', async () => {
  const { owner, companyId, certificate, here, event, view, cancel } = await investment();
  // Neither an application event nor a date on the certificate exists yet, so the assessment
  // linked to it supplies both date and reference.
  await owner.call('tesvikYasam.assessmentSave', {
    companyId,
    title: 'Yeni hat',
    certificateId: certificate.id,
    applicationDate: '2026-01-05',
    applicationRef: 'B-1',
  });
  expect((await view()).application).toEqual({ date: '2026-01-05', ref: 'B-1' });
  // The spending of 2026-02-20 lies between the two application dates of this test. It comes after
  // the assessment's 2026-01-05 but before the event's 2026-03-01, so it is a risk only while the
  // event counts.
  await owner.call('tesvik.spendingAdd', {
    ...here,
    spentOn: '2026-02-20',
    amountMinor: 1,
    kind: 'bina',
    tags: ['vergi'],
  });
  const applied = await event('basvuru', { eventDate: '2026-03-01', officialRef: 'E-7' });
  const withEvent = await view();
  expect(withEvent.application).toEqual({ date: '2026-03-01', ref: 'E-7' });
  expect(withEvent.risks.map(({ code }) => code)).toEqual(['basvuru_oncesi_harcama']);
  // Without the event the application falls back to 2026-01-05, the spending no longer precedes it
  // and the risk goes.
  await owner.call('tesvikYasam.eventStatus', cancel(applied));
  expect((await view()).risks).toEqual([]);
});

test('an assessment is judged by the amounts of the year in which it was applied for', async () => {
  const { owner, companyId } = await investment();
  const met = async (applicationDate: string | null) => {
    const plan = {
      companyId,
      title: 'Hat',
      manualRegion: 1,
      investmentMinor: 13_000_000_00,
      applicationDate,
    };
    return (await owner.call('tesvikYasam.assessmentPreview', plan)).minimumInvestment.met;
  };
  // The same 13,000,000.00 in region 1 is enough for an application in 2025 and too little for one
  // in 2026. Without a date the answer is that of 2026, the year of the test clock.
  expect([await met('2025-11-10'), await met('2026-02-01'), await met(null)]).toEqual([true, false, false]);
});

test('an open assessment is a finding until its certificate is there', async () => {
  const { owner, companyId, certificate } = await investment();
  const findings = async () => (await owner.call('bulgu.liste', { companyId })).items.length;
  const plan = { companyId, title: 'Hat', investmentMinor: 50_000_000_00 };
  const { id, version } = await owner.call('tesvikYasam.assessmentSave', plan);
  expect(await findings()).toBe(1);
  const certificateId = certificate.id;
  // Saving the same assessment again with a certificate is what settles the finding; its status is
  // not touched.
  await owner.call('tesvikYasam.assessmentSave', { ...plan, id, version, certificateId });
  expect(await findings()).toBe(0);
});

test('the overview counts certificates by their warnings, and assessments that wait for one', async () => {
  const { core, owner, companyId, certificate, add, setCertificate } = await investment();
  // Against the clock of 2026-06-01 one end date is a month past and the next is 30 days ahead,
  // while 512 has none. The headline therefore counts one risk and one caution among three.
  await add('513', { endDate: '2026-05-01' });
  await add('514', { endDate: '2026-07-01' });
  expect(await owner.call('tesvikYasam.overview', { companyId })).toMatchObject({
    headline:
      '3 belgeden 1 tanesinde risk uyarısı, 1 tanesinde dikkat uyarısı var; önce risk uyarılı belgelere bakın.',
  });
  await setCertificate('iptal', 1);
  await setCertificate('arsiv', 2);
  // Without a company the overview takes all that the user may see. It does not list archived
  // certificates, so 512 is gone from the cards.
  const { cards } = await owner.call('tesvikYasam.overview', {});
  expect(cards.map(({ certificateId }) => certificateId)).not.toContain(certificate.id);

  const other = await owner.call('companies.create', { code: 'BOR', name: 'Bora' });
  const plan = await owner.call('tesvikYasam.assessmentSave', { companyId: other.id, title: 'Depo' });
  // This user reaches only the second company, which has an assessment but no certificate. The
  // cards are empty, and the headline counts that one assessment.
  const user = await core.signedIn('yonetici', { allCompanies: false, companyIds: [other.id] });
  const own = await user.call('tesvikYasam.overview', {});
  expect(own.cards).toEqual([]);
  expect(own.headline).toContain('1 başvuru öncesi değerlendirme kaydı bekliyor');
  // The owner may see both companies, yet an assessment of one cannot be tied to a certificate of
  // the other.
  await expect(
    owner.call('tesvikYasam.assessmentSave', {
      companyId: other.id,
      id: plan.id,
      version: 1,
      title: 'Depo',
      certificateId: certificate.id,
    }),
  ).rejects.toThrow('Seçilen teşvik belgesi bu şirkete ait değil.');
});

test('the report follows each certificate to its next step, within the user’s companies', async () => {
  const { core, owner, event } = await investment();
  // Added without an official reference or date, so the event stays unconfirmed and the report has
  // something to wait for.
  await event('belge_verildi');
  const other = await owner.call('companies.create', { code: 'BOR', name: 'Bora' });
  await owner.call('tesvik.certificateAdd', { companyId: other.id, certificateNo: '777', ...RATES });
  // Exports of 250.00 against a commitment of 1,000.00 are 25.0 percent and leave 750.00, the
  // three figures expected in one line below.
  await owner.call('tesvik.diibAdd', {
    companyId: other.id,
    certificateNo: '2026/D1-1',
    importCommitmentMinor: 400_00,
    exportCommitmentMinor: 1_000_00,
    exportActualMinor: 250_00,
  });
  const all = await reportText(owner, TESVIK_LIFECYCLE_REPORT_CODE, {});
  for (const text of [
    '777',
    'Resmî onay bekliyor',
    'Resmî onayı girilmemiş olaylar',
    'E-TUYS başvuru numarasını',
    '777 · Başvuru',
    '1.000,00 $ %25,0 750,00 $',
    'Tüm şirketler',
  ])
    expect(all).toContain(text);
  const user = await core.signedIn('yonetici', { allCompanies: false, companyIds: [other.id] });
  expect(await reportText(user, TESVIK_LIFECYCLE_REPORT_CODE, {})).not.toContain('512');
});

test('a machine names its outlay’s amount once that was corrected, not one that was typed otherwise', async () => {
  const { owner, companyId, here, view, cancel } = await investment();
  const outlay = { ...here, spentOn: '2026-03-02', kind: 'makine' as const, tags: ['vergi' as const] };
  const spent = await owner.call('tesvik.spendingAdd', { ...outlay, amountMinor: 5_000_000_00 });
  const machine = { ...here, origin: 'yerli', spendingId: spent.id } as const;
  await owner.call('tesvikYasam.machineSave', { ...machine, description: 'Pres', amountMinor: 5_000_000_00 });
  // This machine never agreed with its outlay: 70,000.00 was typed against 5,000,000.00. It must
  // stay unmentioned before and after the correction.
  await owner.call('tesvikYasam.machineSave', { ...machine, description: 'Kalıp', amountMinor: 70_000_00 });
  const told = async () => (await view()).machineSummary.changedOutlays;
  expect(await told()).toEqual([]);
  const { id, version } = spent;
  // The outlay drops to 500,000.00 while the first machine keeps 5,000,000.00, an amount found in
  // the outlay's history. That makes it a machine left behind, and the only one told of.
  await owner.call('tesvik.spendingUpdate', { ...outlay, companyId, id, version, amountMinor: 500_000_00 });
  expect(await told()).toEqual([expect.stringMatching(/^Pres: .*5\.000\.000,00 ₺, .* 500\.000,00 ₺/)]);

  // Whoever takes a machine off the list hears that its outlay still counts, unless another one stands for it.
  const cancelOne = async (name: string) => {
    // Looks the machine up in a new view, so that the cancellation carries its present version.
    const found = (await view()).machines.find(({ description }) => description === name);
    if (found) await owner.call('tesvikYasam.machineStatus', cancel(found));
  };
  await cancelOne('Pres');
  // The second machine is still listed and names the same outlay, so the outlay is not without a
  // machine.
  expect(await told()).toEqual([]);
  await cancelOne('Kalıp');
  // Both machines are now off the list, but the outlay they shared is told of once.
  expect(await told()).toEqual([expect.stringMatching(/listeden çıkarıldı, ama 500\.000,00 ₺ harcaması/)]);
});
