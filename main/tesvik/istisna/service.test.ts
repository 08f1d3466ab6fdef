/*
 * Exercises the exemption operations as a signed-in owner on a test core whose clock is set to
 * 2026-06-01. Each test builds its own core and companies through one helper, saves results, and
 * then reads the list or the report to see what is said about them. Projects and certificates are
 * written straight to their tables with history, which lets a test put them into the status it
 * needs. Amounts go in as minor units and come back in the VAT figures as lira.
 */
import { expect, test } from 'vitest';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { ISTISNA_REPORT_CODE } from '#shared/tesvik/istisna/catalogue.ts';
import { saveWithHistory, systemContext } from '../../db/history/save.ts';
import { destekProjects, incentiveCertificates } from '../../db/schema/index.ts';
import { testCore } from '../../testing/test-core.ts';
import { reportText } from '../../testing/test-reports.ts';

/**
 * Taken from the contract, so the samples below stop compiling when the shape of the input
 * changes.
 */
type Input = OperationInput<'istisna.kdvKaydet'>['input'];

/**
 * The purchase is 100,000,000 minor units, that is 1,000,000 lira; at the reduced rate of ten
 * percent its VAT is 100,000 lira, the sum that the claims below come to.
 */
const research: Input = {
  wizard: 'm13',
  date: '2024-05-10',
  recipient: 'tgb',
  recipientDocumentKnown: 'evet',
  exclusiveUse: 'evet',
  isNew: 'evet',
  taxOfficeDocument: 'evet',
  machineList: 'evet',
  newAmountMinor: 100_000_000,
  rate: 'indirimli10',
};
const software: Input = {
  wizard: 'gecici20',
  date: '2026-03-15',
  producedInZone: 'evet',
  entrepreneurInZone: 'evet',
  earningsExemptPeriod: 'evet',
  components: [{ key: 'a', kind: 'oyun', amountMinor: 700_000 }],
  vat: { loadedDirectMinor: 40_000, otherCalculatedVatMinor: 13_000 },
};
/**
 * The amount and the date are those of the research purchase, so this one machine accounts for the
 * whole run. The const assertion keeps kind a literal, as the contract wants it.
 */
const machine = {
  description: 'Freze',
  kind: 'yeni',
  amountMinor: 100_000_000,
  purchaseDate: '2024-05-10',
} as const;

/**
 * The second company exists for the tests that try to reach across companies.
 */
async function company() {
  const core = await testCore({ now: '2026-06-01T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const [{ id: companyId }, { id: otherId }] = [
    await owner.call('companies.create', { code: 'ADA', name: 'Ada', companyType: 'LTD' }),
    await owner.call('companies.create', { code: 'B', name: 'Başka' }),
  ];
  // The rest is spread last, so a test can replace the title or add machines and links.
  const save = (input: Input, rest: Partial<OperationInput<'istisna.kdvKaydet'>> = {}) =>
    owner.call('istisna.kdvKaydet', { companyId, input, title: 'Alım', ...rest });
  const list = (rest: Partial<OperationInput<'istisna.kdvKayitlari'>> = {}) =>
    owner.call('istisna.kdvKayitlari', { companyId, ...rest });
  // The version comes from the record handed in; after an earlier change the test has to pass the
  // raised one itself.
  const setStatus = (
    target: 'kdv' | 'makine',
    { id, version }: { id: string; version: number },
    status: 'aktif' | 'arsiv',
  ) =>
    owner.call('istisna.durumDegistir', { companyId, target, id, version, status, reason: 'Yanlış kayıt' });
  return { core, owner, companyId, otherId, save, list, setStatus };
}

test("a machine sold within its window shows the VAT to be claimed, at its run's rate, in the list and the report", async () => {
  const { owner, companyId, save, list } = await company();
  const run = await save(research, { machines: [machine] });
  const [before] = (await list()).runs;
  expect(before).toMatchObject({ verdict: 'kapsam_ici', machineOverall: 'izleniyor', periodKey: '2024-05' });
  // The id makes this a correction of the machine saved with the run, which still stands at
  // version 1.
  const sold = {
    companyId,
    runId: run.id,
    id: before?.machines[0]?.id,
    version: 1,
    ...machine,
    eventKind: 'satis',
    eventDate: '2024-05-10',
  } as const;
  // The day before the purchase is refused on its own field, while a sale on the day of purchase
  // itself is accepted below.
  await expect(
    owner.call('istisna.kdvMakineKaydet', { ...sold, eventDate: '2024-05-09' }),
  ).rejects.toMatchObject({ details: { issues: [{ path: 'eventDate' }] } });
  await owner.call('istisna.kdvMakineKaydet', sold);

  const { runs, headline, attention } = await list();
  // The machine carries no rate of its own: its 1,000,000 lira are taken at the run's ten percent,
  // which gives 100,000.
  expect(runs[0]).toMatchObject({ machineOverall: 'ihlal', machineExposureVat: { value: '100000' } });
  // The snapshot stays as it was on saving. Only the state that the list reckons afresh has turned
  // to a breach.
  expect(runs[0]?.snapshot?.watch?.state).toBe('izleniyor');
  expect(headline).toBe('1 kayıtlı KDV sonucu var; 1 konu dikkat istiyor.');
  expect(attention).toEqual([
    'Alım: izleme penceresi içinde satış, devir ya da amaç dışı kullanım var; alıcıdan aranacak KDV 100.000,00 ₺ (ceza ve faiz hariç).',
  ]);
  const text = await reportText(owner, ISTISNA_REPORT_CODE, { sirket: companyId });
  for (const part of ['100.000,00', 'Freze', 'Sonraki adımlar', 'düzeltme beyanı'])
    expect(text).toContain(part);
  // Asked for the stamp family alone, the report leaves out the VAT part and the machine with it.
  expect(await reportText(owner, ISTISNA_REPORT_CODE, { sirket: companyId, aile: 'damga' })).not.toContain(
    'Freze',
  );
});

test('a sale of which the wizard was told stays known, whenever its machines are entered', async () => {
  const { owner, companyId, save, list } = await company();
  // The sale is told to the wizard as an event of the run, with no machine entered yet that it
  // could belong to.
  const input = { ...research, events: [{ kind: 'satis', date: '2025-02-01' }] } as Input;
  const claims = async () =>
    (await list()).runs.map(({ machineOverall, machineExposureVat }) => [
      machineOverall,
      machineExposureVat.value,
    ]);
  const { id: runId } = await save(input);
  // As long as no machine is entered, the claim rests on the run's own amount: ten percent of
  // 1,000,000 lira.
  expect(await claims()).toEqual([['ihlal', '100000']]);
  const small = { ...machine, amountMinor: 40_000_000 };
  await owner.call('istisna.kdvMakineKaydet', { companyId, runId, ...small });
  await owner.call('istisna.kdvMakineKaydet', { companyId, runId, ...small, description: 'Torna' });
  // Now the machines count instead. Ten percent of one machine of 400,000 lira is 40,000, so the
  // sale falls on one of the two; on both it would be 80,000.
  expect(await claims()).toEqual([['ihlal', '40000']]);
  await save(input, { machines: [machine] });
  // Machines sent along with the run take over the event as well. The first run listed holds one
  // machine, not two, so it is the one just saved.
  expect((await list()).runs[0]?.machines).toMatchObject([{ eventKind: 'satis', eventDate: '2025-02-01' }]);
});

test('a result keeps what it was saved with, and its papers must suit its wizard and its company', async () => {
  const { core, companyId, otherId, save, list } = await company();
  const repo = systemContext(core.database.db, '2026-06-01T09:00:00.000Z');
  // Here owner is the id of the company to which the project belongs, not the signed-in user.
  const project = (owner: string, status: 'aktif' | 'arsiv' = 'aktif') =>
    saveWithHistory(destekProjects, { companyId: owner, code: 'P1', title: 'Oyun', status }, repo).id;
  const certificate = (status: 'aktif' | 'iptal') =>
    saveWithHistory(
      incentiveCertificates,
      {
        companyId,
        certificateNo: '512',
        investmentMinor: 1,
        contributionRate: '0.3',
        discountRate: '0.6',
        regime: '9903',
        status,
      },
      repo,
    ).id;
  // The match wants exactly one issue, on the given path, so a save refused for another field
  // doesn't pass as the expected refusal.
  const refused = (input: Input, rest: Parameters<typeof save>[1], path: string) =>
    expect(save(input, rest)).rejects.toMatchObject({ details: { issues: [{ path }] } });
  await refused(software, { machines: [machine] }, 'machines');
  // The certificate is active, so it is the wizard that doesn't suit it.
  await refused(software, { certificateId: certificate('aktif') }, 'certificateId');
  // This wizard does take certificates, so the refusal comes from the cancelled status.
  await refused({ ...research, wizard: 'd13' }, { certificateId: certificate('iptal') }, 'certificateId');
  // An active project, refused because it is another company's; the next one is the company's own,
  // but archived.
  await refused(software, { projectId: project(otherId) }, 'projectId');
  await refused(software, { projectId: project(companyId, 'arsiv') }, 'projectId');
  // A filing line can't be given without its source, and the issue is put on the field that is
  // missing.
  await refused(software, { filingLineCode: '336' }, 'filingLineSource');
  // None of the refused saves may leave a run behind.
  expect((await list()).runs).toEqual([]);

  await save(software, { projectId: project(companyId) });
  const { runs, next } = await list();
  // The base of 700,000 minor units reads 7,000 lira. Of the 40,000 of VAT borne, 13,000 is set
  // off against the other calculated VAT and 27,000 is carried forward, so nothing is left for a
  // refund.
  expect(runs[0]).toMatchObject({
    projectLabel: 'P1 · Oyun',
    exemptBaseMinor: 700_000,
    deductibleVatMinor: 13_000,
    carryForwardMinor: 27_000,
    refundEvalMinor: 0,
    snapshot: { parameters: [], exemptBase: { value: '7000' } },
  });
  expect(next).toEqual([expect.stringContaining('beyan satırı')]);
});

test('an exemption that was taken for a project that had been cancelled before is pointed out', async () => {
  const { core, owner, companyId, save, list } = await company();
  // The project ended on 2024-05-09, one day before both exemptions. A day up to and including the
  // end date would bring no such note.
  const { id: projectId } = saveWithHistory(
    destekProjects,
    { companyId, code: 'P-1', title: 'Motor', phase: 'iptal_edildi', endDate: '2024-05-09' },
    systemContext(core.database.db, '2026-06-01T09:00:00.000Z'),
  );
  await save({ ...research, recipient: 'arge_merkezi' }, { projectId, title: 'Freze' });
  await owner.call('istisna.damgaKaydet', {
    companyId,
    projectId,
    title: 'Sözleşme',
    input: {
      docKind: 'arge_tasarim_sozlesmesi',
      date: '2024-05-10',
      basis: '5746_3_4',
      answers: { kapsam: 'evet', ilgi: 'evet' },
      evidence: 'evet',
      amountMinor: 1_000_000_00,
    },
  });
  // The sentence must begin with the record's title and a colon, because the report finds a note's
  // record by that beginning.
  const told = (title: string) => expect.stringMatching(new RegExp(`^${title}: .*P-1 projesi iptal edildi`));
  // The VAT list may hold other notes beside this one; the stamp list below must hold this one and
  // no more.
  expect((await list()).attention).toContainEqual(told('Freze'));
  const papers = await owner.call('istisna.damgaKayitlari', { companyId });
  expect(papers.attention).toEqual([told('Sözleşme')]);
});

test('a saved result hears of a rate that is corrected afterwards', async () => {
  const { owner, save, list } = await company();
  await save({ ...research, date: '2026-03-15', recipient: 'diger', rate: 'genel' });
  // Shows that there is nothing to tell before the rate changes, so the note below can come only
  // from the change.
  expect((await list()).attention).toEqual([]);
  // The corrected rate is valid from 2026-03-01 and so covers the run of 2026-03-15. On 1,000,000
  // lira the VAT moves from 200,000 to 220,000 at 0,22.
  const law = { code: 'KDV_ORANI_GENEL', validFrom: '2026-03-01', reason: 'Yeni oran', value: '0,22' };
  await owner.call('uyum.parametreDuzenle', law);
  expect((await list()).attention).toEqual([
    expect.stringContaining('hesaplanacak KDV 200.000,00 ₺ idi, bugün 220.000,00 ₺'),
  ]);
});

test('a result is corrected under the certificate that was cancelled since, and keeps its notice', async () => {
  const { core, companyId, save, list } = await company();
  const repo = systemContext(core.database.db, '2026-06-01T09:00:00.000Z');
  const certificate = saveWithHistory(
    incentiveCertificates,
    {
      companyId,
      certificateNo: '512',
      investmentMinor: 1,
      contributionRate: '0.3',
      discountRate: '0.6',
      regime: '9903',
      status: 'aktif',
    },
    repo,
  );
  // The same links go into both saves. At the first the certificate is still active, as a new link
  // to it has to be.
  const links = { certificateId: certificate.id, machines: [machine] };
  const buy = () => save({ ...research, wizard: 'd13' }, links);
  await buy();
  const { id, version } = certificate;
  // Written with the id and version of the first save, so this changes the existing certificate
  // and doesn't add a second one.
  saveWithHistory(incentiveCertificates, { id, version, status: 'iptal' }, repo);
  // Passes although the certificate is cancelled by now, whereas a first save under a cancelled
  // one is refused in the test further up.
  await buy();
  const { attention } = await list();
  expect(attention.filter((note) => note.includes('iptal'))).toHaveLength(2);
  // The machine was sent with both saves, yet only one note may name it.
  expect(attention.filter((note) => note.includes('"Freze" makinesi'))).toHaveLength(1);
});

test('a machine comes back only under an active run of its company', async () => {
  const { owner, otherId, save, list, setStatus } = await company();
  const run = await save(research, { machines: [machine] });
  const [saved] = (await list()).runs[0]?.machines ?? [];
  if (!saved) throw new Error('Bir makine bekleniyordu.');
  // The machine exists, but under the other company's id it is reported as not found.
  await expect(
    owner.call('istisna.durumDegistir', {
      companyId: otherId,
      target: 'makine',
      id: saved.id,
      version: 1,
      status: 'arsiv',
      reason: 'Yanlış kayıt',
    }),
  ).rejects.toMatchObject({ code: 'BULUNAMADI' });
  expect(await setStatus('makine', saved, 'arsiv')).toEqual({ id: saved.id, version: 2 });
  // With its only machine archived, the run is treated as one for which no machines were entered.
  expect((await list()).attention).toEqual([expect.stringContaining('makine kalemleri girilmemiş')]);
  await setStatus('kdv', run, 'arsiv');
  // The version is the current one, so what is refused is the repeated status and not an outdated
  // record.
  await expect(setStatus('kdv', { ...run, version: 2 }, 'arsiv')).rejects.toThrow('Kayıt zaten bu durumda.');
  // Bringing a machine back looks at its run first, and that was archived just above.
  await expect(setStatus('makine', { ...saved, version: 2 }, 'aktif')).rejects.toThrow(
    'Arşivdeki KDV kaydına',
  );
  // Archived runs are listed on request, but the headline still counts none, and neither the run
  // nor its machine is watched any more.
  expect(await list({ includeArchived: true })).toMatchObject({
    headline: expect.stringContaining('Henüz kayıtlı'),
    runs: [{ machineOverall: 'izleme_yok', machines: [{ watch: { state: 'hesaplanamadi' } }] }],
  });
});

test("an import's exempt machines are watched like those bought at home, a taxed purchase asks for none", async () => {
  const { owner, companyId, save, list } = await company();
  const goods = { wizard: 'ithalat', date: '2026-03-15', deductionRight: 'evet' } as const;
  // Hides the sample of the same name in this test. Lines a and b are exempt goods, and line c is
  // a taxed one that calls for no machine.
  const research: Input = {
    ...goods,
    recipientQualifies: 'evet',
    exclusiveUse: 'evet',
    certificateCovers: 'evet',
    lines: [
      { key: 'a', kind: 'yeni_makine', vatBaseMinor: 100_000_000, rate: 'indirimli10' },
      { key: 'b', kind: 'belge_kapsami', vatBaseMinor: 20_000_000 },
      { key: 'c', kind: 'diger', vatBaseMinor: 1_000_000 },
    ],
  };
  const taxed: Input = { ...goods, lines: [{ key: 'c', kind: 'diger', vatBaseMinor: 1_000_000 }] };
  const bought = { ...machine, purchaseDate: '2026-03-15' };
  await expect(save(taxed, { machines: [bought] })).rejects.toMatchObject({
    details: { issues: [{ path: 'machines' }] },
  });
  await save(taxed);
  await save({ wizard: 'm13', date: '2026-03-15', recipient: 'diger', newAmountMinor: 100_000_000 });
  // Neither purchase exempted a machine, so the list doesn't ask for machine entries.
  expect((await list()).attention).toEqual([]);

  const { id: runId } = await save(research, { title: 'İthalat' });
  expect((await list()).attention).toEqual([
    'İthalat: makine kalemleri girilmemiş; üç takvim yılı izleme yapılamaz.',
  ]);
  // The last day of the watch: for a purchase in 2026 the three calendar years after it are 2027
  // to 2029, so a sale on 2029-12-31 still counts.
  const sold = { ...bought, eventKind: 'satis', eventDate: '2029-12-31' } as const;
  await owner.call('istisna.kdvMakineKaydet', { companyId, runId, ...sold });
  const listed = { ...bought, description: 'Pres', amountMinor: 20_000_000 };
  await owner.call('istisna.kdvMakineKaydet', { companyId, runId, ...listed });
  const run = (await list()).runs.find(({ id }) => id === runId);
  // Only the sold machine is claimed, ten percent of its 1,000,000 lira; the press has no event
  // and adds nothing.
  expect(run).toMatchObject({
    machineExposureVat: { value: '100000' },
    snapshot: { watch: { endDate: '2029-12-31' } },
  });
  // The press, whose amount is that of the certificate line, has no end of watch, while the new
  // machine has one.
  expect(run?.machines.map(({ watch }) => watch.endDate)).toEqual(['2029-12-31', null]);
});
