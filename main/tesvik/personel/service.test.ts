/*
 * Drives staff records, time records and wage incentives through the calls of a signed-in owner
 * and checks the answers, warnings and report texts. `centre` gives a test its own core with a
 * fixed clock, one company, one project, one workplace and one person. The usual path is to enter
 * a status and days, ask `ucretTesvik` for a live result or save one with `hesapKaydet`, change a
 * fact, and read from `hesaplar` what it says about the saved results. Updates pass the record's
 * current version, so the order of calls decides the version numbers. Typed amounts are in minor
 * units, while the answers' figures are text in whole units.
 */
import { expect, test } from 'vitest';
import type { ArgeStaffRole } from '#shared/tesvik/arge/records.ts';
import { destekRaporCode } from '#shared/tesvik/destek/raporlar.ts';
import { ARGE_REPORT_CODE, type ArgeStaffTarget } from '#shared/tesvik/personel/records.ts';
import { minorToMoneyText } from '#shared/text/money-input.ts';
import { findById, saveWithHistory, systemContext } from '../../db/history/save.ts';
import { destekAllocations, destekSupports, destekTimeEntries } from '../../db/schema/index.ts';
import { TEST_TIME, testCore } from '../../testing/test-core.ts';
import { reportText } from '../../testing/test-reports.ts';
import { researchProject } from '../../testing/test-research.ts';

/**
 * Sets up the common ground: the clock stands at 20 March 2026, so March is the running month and
 * February is complete. The person AR-1 has neither a status nor a day yet; a test adds what it
 * needs through the returned helpers.
 */
async function centre() {
  const core = await testCore({ now: '2026-03-20T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const { db } = core.database;
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const { project } = researchProject(db, companyId);
  // The project is saved again to give it an approval and a running phase. The returned record,
  // with its raised version, is the one that tests get as `project`.
  const accepted = await owner.call('destek.projeKaydet', {
    companyId,
    id: project.id,
    version: 1,
    code: 'P-1',
    title: 'Yeni motor',
    phase: 'yurutuluyor',
    approvalRef: 'K-1',
    approvalDate: '2025-12-01',
  });
  const workplace = await owner.call('destek.isyeriKaydet', {
    companyId,
    name: 'Gebze',
    kind: 'arge_merkezi',
  });
  // Without an `id` this creates a person, with `id` and `version` it updates one. The defaults
  // are sent in both cases, so an update that doesn't name the workplace puts the person back in
  // Gebze, and a name has to be repeated to be sent again.
  const savePerson = (values: object = {}) =>
    owner.call('argeBordro.personelKaydet', {
      companyId,
      personRef: 'AR-1',
      pathway: '5746',
      workplaceId: workplace.id,
      dailyNormalMinutes: 480,
      informatics: false,
      ...values,
    });
  const person = await savePerson();
  const ofPerson = { companyId, personnelId: person.id };
  // By default a researcher with a doctorate from 1 January 2026 with no end. Passing
  // `personnelId` in `values` overrides the one of AR-1, because `values` is spread last.
  const status = (values: object = {}) =>
    owner.call('argeBordro.durumKaydet', {
      ...ofPerson,
      validFrom: '2026-01-01',
      role: 'arastirmaci',
      educationLevel: 'doktora',
      ...values,
    });
  // By default 300 minutes of project work inside the centre on Monday, 2 March 2026. That is less
  // than the normal day of 480 minutes, so a test can add up to 180 more to the same date.
  const day = (values: object = {}) =>
    owner.call('argeBordro.gunKaydet', {
      ...ofPerson,
      workDate: '2026-03-02',
      category: 'merkez_ici',
      minutes: 300,
      projectId: accepted.id,
      ...values,
    });
  // Archives unless "aktif" is passed. A successful change raises the version by one, which is why
  // later calls in the tests pass `version + 1` or a literal number.
  const setStatus = (
    target: ArgeStaffTarget,
    { id, version }: { id: string; version: number },
    next: 'aktif' | 'arsiv' = 'arsiv',
  ) =>
    owner.call('argeBordro.durumDegistir', {
      companyId,
      target,
      id,
      version,
      status: next,
      reason: 'Yanlış kayıt',
    });
  // Looks the project's ledger entry up in the database itself, so that a test sees the mirrored
  // row and not what the staff calls say about it.
  const entry = (id: string | null) => findById({ db }, destekTimeEntries, id ?? '');
  return {
    core,
    owner,
    db,
    companyId,
    project: accepted,
    person,
    savePerson,
    ofPerson,
    status,
    day,
    setStatus,
    entry,
  };
}

// AR-1 is at work today, while the status of AR-2 ended on 28 February. One known person is
// therefore left to take over, and a second attempt finds nobody.
test('a centre takes over the people at work there, each once', async () => {
  const { owner, companyId, status, savePerson, person } = await centre();
  await status({ role: 'yazilimci' });
  const support = await savePerson({ personRef: 'AR-2' });
  await status({ personnelId: support.id, role: 'destek_personeli', validTo: '2026-02-28' });
  const { id: centerId } = await owner.call('argeInd.merkezKaydet', {
    companyId,
    centerKind: 'arge_merkezi',
    name: 'Gebze',
    minimumRoles: [],
  });
  // Reads the centre anew at each call, because taking over and later edits change both its staff
  // and its assessment.
  const center = async () => (await owner.call('argeInd.merkezler', { companyId })).centers[0];
  const takeOver = () => owner.call('argeInd.merkezPersonelAl', { companyId, centerId, fte: '1' });
  expect((await center())?.knownStaff).toHaveLength(1);
  expect(await takeOver()).toEqual({ added: 1 });
  // The staff record says "yazilimci", yet the centre's list holds "arastirmaci": the role is
  // translated on the way. The person also moves from the known to the listed staff.
  expect(await center()).toMatchObject({
    knownStaff: [],
    staff: [{ personRef: 'AR-1', staffRole: 'arastirmaci', education: 'doktora' }],
    assessment: { fteTotal: { value: '1' } },
  });
  await expect(takeOver()).rejects.toThrow('başka görevli yok');

  // Whom the staff's list doesn't know stays as he was typed.
  const typed = { companyId, centerId, personRef: 'X-1', staffRole: 'teknisyen', fte: '1' } as const;
  await owner.call('argeInd.merkezPersonelKaydet', typed);
  // The exit lies one day before the clock's date, so AR-1 no longer counts. The total of 1 that
  // follows is that of X-1 alone.
  await savePerson({ id: person.id, version: person.version, exitDate: '2026-03-19' });
  expect((await center())?.assessment.fteTotal.value).toBe('1');
});

// The first centre keeps the line that was taken over, so its total shows whether the current
// workplace of the staff record is respected.
test('whoever moves to another centre by his staff record counts there, not in the first one', async () => {
  const { owner, companyId, status, savePerson, person } = await centre();
  await status();
  const { id: elsewhere } = await owner.call('destek.isyeriKaydet', { companyId, name: 'Tuzla' });
  const centerAt = async (name: string, workplaceId: string | null) =>
    (
      await owner.call('argeInd.merkezKaydet', {
        companyId,
        centerKind: 'arge_merkezi',
        name,
        workplaceId,
        minimumRoles: [],
      })
    ).id;
  // The order of the two names fixes the order of the totals checked at the end: Gebze first, then
  // Tuzla.
  const [from, to] = [await centerAt('Gebze', person.workplaceId), await centerAt('Tuzla', elsewhere)];
  const takeOver = (centerId: string) =>
    owner.call('argeInd.merkezPersonelAl', { companyId, centerId, fte: '1' });
  await takeOver(from);
  // The move changes nothing in the first centre's own list; just the staff record gets another
  // workplace.
  await savePerson({ id: person.id, version: person.version, workplaceId: elsewhere });
  await takeOver(to);
  const { centers } = await owner.call('argeInd.merkezler', { companyId });
  // With its one person gone the first centre has no total at all, null instead of "0".
  expect(centers.map(({ assessment }) => assessment.fteTotal.value)).toEqual([null, '1']);
});

// The two records have different codes and laws; what joins them here is the equal display name.
// It is therefore repeated at each save.
test('whoever has a record in a technopark too is no sure member of the centre until he has left one of them', async () => {
  const { owner, companyId, status, savePerson, person } = await centre();
  await status();
  const displayName = 'Ece Ak';
  const { version } = await savePerson({ id: person.id, version: person.version, displayName });
  const { id: centerId } = await owner.call('argeInd.merkezKaydet', {
    companyId,
    centerKind: 'arge_merkezi',
    name: 'Gebze',
    minimumRoles: [],
  });
  await owner.call('argeInd.merkezPersonelAl', { companyId, centerId, fte: '1' });
  // Returns value and certainty together, since the second step changes only the certainty.
  const total = async () => {
    const { centers } = await owner.call('argeInd.merkezler', { companyId });
    const { value, status } = centers[0]?.assessment.fteTotal ?? {};
    return [value, status];
  };
  const other = { personRef: 'TK-1', pathway: '4691', workplaceId: null, displayName };
  // A hire date after the clock's date doesn't overlap yet, so the centre's total stays certain.
  const next = await savePerson({ ...other, hireDate: '2026-04-01' });
  expect(await total()).toEqual(['1', 'kesin']);
  // Now both records hold on 20 March. The value stays 1, but it is an estimate, because the
  // person may belong to either place.
  await savePerson({ ...other, id: next.id, version: next.version, hireDate: '2026-03-02' });
  expect(await total()).toEqual(['1', 'tahmini']);
  // With the exit before the technopark's hire date the person belongs to the technopark alone,
  // and the centre's total falls to null.
  await savePerson({ id: person.id, version, displayName, exitDate: '2026-03-01' });
  expect(await total()).toEqual([null, 'eksik']);
});

// Changing the law of a person is a correction while the recorded days fit the new law. Once they
// speak for the present one, the change back is refused and a separate code is asked for.
test('who has earned incentives under one law goes on under another as a new record', async () => {
  const { owner, companyId, person, savePerson, status, day } = await centre();
  const zone = { companyId, name: 'Arı', kind: 'teknokent_subesi' } as const;
  const { id: workplaceId } = await owner.call('destek.isyeriKaydet', zone);
  await status();
  // Days in the technopark say that the law was mistyped.
  await day({ workplaceId });
  const own = { id: person.id, workplaceId };
  // The one recorded day was worked in the technopark branch, so the change from 5746 to 4691 goes
  // through.
  const { version } = await savePerson({ ...own, version: person.version, pathway: '4691' });
  // The same day now stands against 5746. The version is the one that the first change returned,
  // so the refusal comes from the rule and not from a stale version.
  await expect(savePerson({ ...own, version, pathway: '5746' })).rejects.toThrow('ayrı bir kodla');
});

// The person has no workplace, and the first day names none either, so nothing says that the work
// was done in the technopark.
test('a technopark’s wage tells that nobody has said where its work was done', async () => {
  const { owner, companyId, savePerson, status, day } = await centre();
  const { id: personnelId } = await savePerson({ personRef: 'T-1', pathway: '4691', workplaceId: null });
  await status({ personnelId });
  await day({ personnelId });
  const wage = { companyId, personnelId, period: '2026-03', grossMinor: 100_000_00, cumulativeBaseMinor: 0 };
  const warnings = async () => (await owner.call('argeBordro.ucretTesvik', wage)).withholding.warnings.join();
  expect(await warnings()).toContain('1 süre kaydının teknokentte geçtiği belli değil');
  const zone = { companyId, name: 'Vadi', kind: 'teknokent_subesi' } as const;
  const { id: workplaceId } = await owner.call('destek.isyeriKaydet', zone);
  // The second day names the branch. The warning still counts one record and not two, so a day
  // with a known place isn't doubted.
  await day({ personnelId, workplaceId, workDate: '2026-03-03' });
  expect(await warnings()).toContain('1 süre kaydının teknokentte geçtiği belli değil');
});

// The workplace is given no kind, and the project's own path carries the incentive instead. The
// end of the support is then told in three ways: by the project's end date, by the outcome of its
// link, and by a refused application.
test('work on a supported project earns nothing once its support has ended, whatever wage is typed', async () => {
  const { owner, companyId, project, person, savePerson, ofPerson, status, day } = await centre();
  const { id: workplaceId } = await owner.call('destek.isyeriKaydet', { companyId, name: 'Ofis' });
  await savePerson({ id: person.id, version: person.version, workplaceId });
  await status();
  // Two days before the end date of 28 February and one after it, so that February and March can
  // part ways.
  for (const workDate of ['2026-02-05', '2026-02-06', '2026-03-02']) await day({ workDate });
  const path = { beneficiaryPath: 'destekli_proje', activityKind: 'arge' } as const;
  const link = await owner.call('argeInd.projeBagiKaydet', { companyId, projectId: project.id, ...path });
  const wage = { ...ofPerson, grossMinor: 200_000_00, cumulativeBaseMinor: 0 };
  // Typing the covered wage bypasses the share worked out from the records, which lets the test
  // show that the end of the support outranks a typed amount.
  const save = (period: string, coveredWageMinor: number) =>
    owner.call('argeBordro.hesapKaydet', { ...wage, period, coveredWageMinor });
  await save('2026-02', 190_000_00);
  await save('2026-03', 200_000_00);
  // Both months were saved while the support ran, so neither has anything to tell at first.
  const warnings = async () => (await owner.call('argeBordro.hesaplar', { companyId })).attention;
  expect(await warnings()).toEqual([]);
  await owner.call('destek.projeKaydet', {
    companyId,
    id: project.id,
    version: project.version,
    code: 'P-1',
    title: 'Yeni motor',
    phase: 'yurutuluyor',
    approvalRef: 'K-1',
    approvalDate: '2025-12-01',
    endDate: '2026-02-28',
  });
  const open = await owner.call('argeBordro.ucretTesvik', { ...wage, period: '2026-02' });
  expect(open.withholding.warnings).toContainEqual(expect.stringContaining('"Kapsanan ücret" alanına'));
  // A typed wage of 200,000 for March yields an incentive of 0 with a warning that names the end
  // date.
  const late = { ...wage, period: '2026-03', coveredWageMinor: 200_000_00 };
  expect((await owner.call('argeBordro.ucretTesvik', late)).withholding).toMatchObject({
    withholdingIncentive: { value: '0', status: 'kismi' },
    warnings: expect.arrayContaining([expect.stringContaining('bitiş tarihi 28.02.2026')]),
  });
  // Recording the outcome makes the saved March result outdated. February lies before the end date
  // and stays out of the list.
  const ended = { outcome: 'tamamlandi', outcomeDate: '2026-02-28' } as const;
  await owner.call('argeInd.projeBagiKaydet', { ...link, ...path, ...ended });
  expect(await warnings()).toEqual([
    expect.stringMatching(/^AR-1, Mart 2026: .*28\.02\.2026 tarihinde sona erdi/),
  ]);
  const march = { ...wage, period: '2026-03', coveredWageMinor: 200_000_00 };
  const waived = async (wage: typeof march) =>
    (await owner.call('argeBordro.ucretTesvik', wage)).withholding.withholdingIncentive.value;
  expect(await waived(march)).toBe('0');
  // A refusal, unlike an end, takes the support from the time before as well: February falls to 0
  // and both saved months are told.
  const refused = { companyId, projectId: project.id, stage: 'reddedildi' } as const;
  await owner.call('tkd.dosyaKaydet', refused);
  expect(await waived({ ...march, period: '2026-02' })).toBe('0');
  expect(await warnings()).toHaveLength(2);
});

// Follows the share that `researchSharesOf` works out from the time records into the premium
// support of the insured person.
test('the premium workbench supports only the part of a wage that research has earned', async () => {
  const { owner, companyId, person, savePerson, status, day } = await centre();
  const { id: workplaceId } = await owner.call('sgkTesvik.isyeriKaydet', { companyId, name: 'Gebze' });
  const insured = { workplaceId, code: 'AR-1', hireDate: '2024-01-02' };
  const { id: employeeId } = await owner.call('sgkTesvik.calisanKaydet', insured);
  // This link joins the staff record to the insured one. Without any such link `researchSharesOf`
  // returns an empty map and there is no share to apply.
  await savePerson({ id: person.id, version: person.version, sgkEmployeeId: employeeId });
  await status();
  // Together with the next record this fills one day: 240 minutes of research and 240 outside of
  // projects, a share of one half.
  await day({ minutes: 240 });
  await day({ minutes: 240, category: 'proje_disi', projectId: null });
  const rows = [{ employeeId, fullMonthWageMinor: 200_000_00, days: 30 }];
  // Picks one option by its key and reads its amount, so the other incentives offered for the
  // person don't matter.
  const support = async () => {
    const month = await owner.call('sgkTesvik.degerlendir', { workplaceId, period: '2026-03', rows });
    return month.employees[0]?.options.find(({ key }) => key === '05746')?.support.value;
  };
  // Half of 21.75 % of half the wage.
  expect(await support()).toBe('10875');
  // Of time that the records leave open the workbench's own questions tell: 540 of 780 minutes.
  await day({ workDate: '2026-03-03', category: 'egitim' });
  // Nothing was saved for the month, so the upper share is taken and the 300 minutes of training
  // count as research. That gives 200,000 × 540 / 780 = 138,461.54, and 10.875 % of it is
  // 15,057.69.
  expect(await support()).toBe('15057.69');
});

// A change of the normal day reaches back into saved months unless the shorter day is kept in the
// status that was valid then.
test('a student who becomes a full-time researcher keeps the incentive of the shorter days before', async () => {
  const { owner, companyId, person, savePerson, ofPerson, status, day } = await centre();
  // Hire and exit on the same date leave a single working day, which one record of 240 minutes
  // fills completely.
  const employed = { id: person.id, hireDate: '2026-03-02', exitDate: '2026-03-02' };
  const { version } = await savePerson({ ...employed, version: person.version, dailyNormalMinutes: 240 });
  const period = await status();
  await day({ minutes: 240 });
  await owner.call('argeBordro.hesapKaydet', { ...ofPerson, period: '2026-03', grossMinor: 60_000_00 });
  const told = async () => (await owner.call('argeBordro.hesaplar', { companyId })).attention;
  expect(await told()).toEqual([]);
  // With 480 minutes as the normal day the same record covers just half of it. The warning allows
  // for the case that the day was lengthened later.
  await savePerson({ ...employed, version, dailyNormalMinutes: 480 });
  expect(await told()).toEqual([expect.stringContaining('uzadıysa beyan doğrudur')]);
  // The status now carries its own 240 minutes until the end of March, and these take precedence
  // over the person's 480.
  const before = { id: period.id, version: period.version, validTo: '2026-03-31', dailyNormalMinutes: 240 };
  await status(before);
  expect(await told()).toEqual([]);
  // The day is already full by the status: 240 + 10 = 250 minutes exceed 240, though they would
  // fit into the person's 480.
  await expect(day({ minutes: 10 })).rejects.toThrow('240 dakikadır');
});

// AR-1 has a saved result, AR-2 has project work without one. The summary report names AR-2 as
// missing from the total until his result is saved, too.
test('a month’s incentives are no whole sum while somebody who worked on a project has none', async () => {
  const { owner, companyId, savePerson, ofPerson, status, day } = await centre();
  await status();
  await day();
  const { id: personnelId } = await savePerson({ personRef: 'AR-2' });
  await status({ personnelId });
  await day({ personnelId });
  const wage = { period: '2026-03', grossMinor: 200_000_00 };
  await owner.call('argeBordro.hesapKaydet', { ...ofPerson, ...wage });
  // The month isn't passed, so the report lists the company's saved months by itself.
  const summed = () => reportText(owner, destekRaporCode('bordro'), { sirket: companyId });
  const doubt = 'toplamda yok: AR-2';
  expect(await summed()).toContain(doubt);
  await owner.call('argeBordro.hesapKaydet', { companyId, personnelId, ...wage });
  expect(await summed()).not.toContain(doubt);
});

// The project fails on 28 February, between its two recorded days. February keeps its wage and
// March loses it, whether the covered wage is typed or worked out.
test('a centre’s project that was cancelled keeps the wages of its own days, and no others', async () => {
  const { owner, companyId, project, ofPerson, status, day } = await centre();
  await status();
  for (const workDate of ['2026-02-27', '2026-03-02']) await day({ workDate });
  const { id: centerId } = await owner.call('argeInd.merkezKaydet', {
    companyId,
    centerKind: 'arge_merkezi',
    name: 'Motor',
    filePhase: 'belgelendi',
    certificateRef: 'B-1',
    minimumRoles: [],
  });
  // The typed covered wage equals the gross, so any cut in the answers comes from the project's
  // end and not from the share.
  const typed = { ...ofPerson, grossMinor: 200_000_00, coveredWageMinor: 200_000_00, cumulativeBaseMinor: 0 };
  await owner.call('argeBordro.hesapKaydet', { ...typed, period: '2026-03' });
  await owner.call('argeInd.projeBagiKaydet', {
    companyId,
    projectId: project.id,
    centerId,
    beneficiaryPath: 'arge_merkezi',
    activityKind: 'arge',
    outcome: 'basarisiz',
    outcomeDate: '2026-02-28',
  });
  await owner.call('destek.projeKaydet', {
    companyId,
    id: project.id,
    version: project.version,
    code: 'P-1',
    title: 'Yeni motor',
    phase: 'iptal_edildi',
  });
  // `wage` is spread last, so a test can replace the period or set the covered wage to null, which
  // leaves it to be worked out from the records.
  const covered = async (wage: object) => {
    const values = { ...typed, period: '2026-03', ...wage };
    return (await owner.call('argeBordro.ucretTesvik', values)).withholding.coveredWage.value;
  };
  expect(await covered({ period: '2026-02', coveredWageMinor: null })).toBe('200000');
  // Typed or worked out, the March wage is 0; typing an amount doesn't bring back an ended
  // project.
  expect([await covered({}), await covered({ coveredWageMinor: null })]).toEqual(['0', '0']);
  // Only March was saved, so there is exactly one message.
  const { attention } = await owner.call('argeBordro.hesaplar', { companyId });
  expect(attention).toEqual([expect.stringContaining('28.02.2026 tarihinde sona erdi')]);
});

// The centre is cancelled on 3 February. The test follows this through live results, saved results
// and the summary report, then lets a second centre take over part of March.
test('neither tax nor premium is waived for what lies behind the centre’s cancellation', async () => {
  const { owner, companyId, ofPerson, status, day } = await centre();
  await status();
  const center = await owner.call('argeInd.merkezKaydet', {
    companyId,
    centerKind: 'arge_merkezi',
    name: 'Motor',
    filePhase: 'belgelendi',
    certificateRef: 'B-1',
    minimumRoles: [],
  });
  // One day before the cancellation, one on its very date and one in the following month.
  for (const workDate of ['2026-02-02', '2026-02-03', '2026-03-02']) await day({ workDate });
  // Returns the covered wage, the waived tax and the premium support together, because a
  // cancellation has to take all three.
  const waived = async (period: string, values: object = {}) => {
    const wage = { ...ofPerson, period, grossMinor: 200_000_00, cumulativeBaseMinor: 0, ...values };
    const { withholding, premium } = await owner.call('argeBordro.ucretTesvik', wage);
    return [withholding.coveredWage.value, withholding.withholdingIncentive.value, premium.support.value];
  };
  // Before the cancellation the whole wage is covered and some tax is waived. The exact amounts
  // don't matter here, so just their form is checked.
  expect(await waived('2026-03')).toMatchObject([
    '200000',
    expect.stringMatching(/^[1-9]/),
    expect.any(String),
  ]);
  for (const period of ['2026-02', '2026-03'])
    await owner.call('argeBordro.hesapKaydet', { ...ofPerson, period, grossMinor: 200_000_00 });
  const told = async () => (await owner.call('argeBordro.hesaplar', { companyId })).attention;
  expect(await told()).toEqual([]);
  await owner.call('argeInd.merkezKaydet', {
    companyId,
    id: center.id,
    version: center.version,
    centerKind: 'arge_merkezi',
    name: 'Motor',
    filePhase: 'iptal',
    cancelledOn: '2026-02-03',
    minimumRoles: [],
  });
  // March lies wholly behind the cancellation, so even a typed wage gives 0 three times. In
  // February 2 February alone still counts, as the date of the cancellation is no longer covered:
  // 200,000 / 20 = 10,000.
  expect(await waived('2026-03', { coveredWageMinor: 200_000_00 })).toEqual(['0', '0', '0']);
  // One of the month's twenty working days.
  expect((await waived('2026-02'))[0]).toBe('10000');
  // Matches a message by its month and the cancellation's date, leaving the words between them
  // open.
  const outdated = (month: string) =>
    expect.stringMatching(new RegExp(`${month} 2026: .*03\\.02\\.2026 tarihinde iptal`));
  const both = await told();
  // The length rules out further messages, and `arrayContaining` leaves the order of the two
  // months open.
  expect(both).toHaveLength(2);
  expect(both).toEqual(expect.arrayContaining([outdated('Şubat'), outdated('Mart')]));
  // The same doubt must reach the report that sums up the wage incentives, not just the list of
  // results.
  const summed = () => reportText(owner, destekRaporCode('bordro'), { sirket: companyId });
  const doubt = '1 kişinin kayıtlı teşviki artık doğru değil';
  expect(await summed()).toMatch(
    new RegExp(`Dikkat edilecekler .*Mart 2026 Ar-Ge ücret teşvikleri: ${doubt}`),
  );

  // Another centre of the company carries the days that were worked there.
  const { id: workplaceId } = await owner.call('destek.isyeriKaydet', {
    companyId,
    name: 'Bursa',
    kind: 'arge_merkezi',
  });
  await owner.call('argeInd.merkezKaydet', {
    companyId,
    workplaceId,
    centerKind: 'arge_merkezi',
    name: 'Gövde',
    filePhase: 'belgelendi',
    certificateRef: 'B-2',
    minimumRoles: [],
  });
  // This day names Bursa, which has a valid certificate. Of two March days of equal length one is
  // now covered, so 200,000 becomes 100,000.
  await day({ workDate: '2026-03-03', workplaceId });
  expect((await waived('2026-03'))[0]).toBe('100000');
  // Saving anew replaces the outdated results. The list and the summary report then have nothing
  // left to tell.
  for (const period of ['2026-02', '2026-03'])
    await owner.call('argeBordro.hesapKaydet', { ...ofPerson, period, grossMinor: 200_000_00 });
  expect(await told()).toEqual([]);
  expect(await summed()).not.toContain(doubt);
});

// Both cases have one full-time researcher. The first names the legal minimum that applies to the
// centre, the second leaves it and the required roles open.
test.each<{ staffParamCode?: string; minimumRoles: ArgeStaffRole[] }>([
  { staffParamCode: 'ARGE_MERKEZI_ASGARI_PERSONEL', minimumRoles: ['arastirmaci'] },
  // Even with everybody counted it is short of every centre's least.
  { minimumRoles: [] },
])('what a centre with too little staff on average has earned is no longer sure', async (least) => {
  const { owner, companyId, project, ofPerson, status, day } = await centre();
  await status();
  await day();
  const file = {
    centerKind: 'arge_merkezi',
    name: 'Motor',
    filePhase: 'belgelendi',
    certificateRef: 'B-1',
  } as const;
  const center = await owner.call('argeInd.merkezKaydet', {
    companyId,
    ...file,
    ...least,
  });
  const ofCenter = { companyId, centerId: center.id };
  const path = { beneficiaryPath: 'arge_merkezi', activityKind: 'arge' } as const;
  await owner.call('argeInd.projeBagiKaydet', { ...ofCenter, projectId: project.id, ...path });
  // The spending summary needs an expense that counts, otherwise it would have no base whose
  // certainty could change. Its class is saved separately below.
  const { id: expenseId } = await owner.call('destek.giderKaydet', {
    companyId,
    projectId: project.id,
    kind: 'malzeme',
    expenseDate: '2026-02-02',
    description: 'Sarf',
    amountMinor: 900_00,
  });
  const counted = { expenseClass: 'ilk_madde', deductionBasis: 'esas' } as const;
  await owner.call('argeInd.giderSinifiKaydet', { companyId, expenseId, ...counted });
  const wage = { ...ofPerson, period: '2026-03', grossMinor: 200_000_00, coveredWageMinor: 200_000_00 };
  // The same values are used for saving and for asking, so a difference between the two can't come
  // from the input.
  const asked = { ...wage, cumulativeBaseMinor: 0 };
  await owner.call('argeBordro.hesapKaydet', asked);
  // Collects the certainty of the wage incentive, the certainty of the spending base and the
  // number of messages. A shortage of staff touches all three.
  const sure = async () => {
    const { withholding } = await owner.call('argeBordro.ucretTesvik', asked);
    const { summary } = await owner.call('argeInd.harcama', { companyId, year: 2026, kind: 'arge' });
    const { attention } = await owner.call('argeBordro.hesaplar', { companyId });
    return [withholding.status, summary.base.status, attention.length];
  };
  // While the centre's staff list is empty there is no average that could fall short, and
  // everything stays certain.
  expect(await sure()).toEqual(['kesin', 'kesin', 0]);
  const researcher = {
    personRef: 'AR-1',
    staffRole: 'arastirmaci',
    fte: '1',
    validFrom: '2025-01-01',
  } as const;
  // The researcher is entered from 1 January 2025 on, so the average is known for the period
  // before the wage month and is too low.
  await owner.call('argeInd.merkezPersonelKaydet', { ...ofCenter, ...researcher });
  expect(await sure()).toEqual(['tahmini', 'tahmini', 1]);
  // Nor does the report of wages that are saved as estimates keep quiet about it.
  await owner.call('argeBordro.hesapKaydet', asked);
  const report = await reportText(owner, ARGE_REPORT_CODE, { sirket: companyId, ay: '2026-03' });
  expect(report).toContain('personelin ortalaması');
});

// Two ends are checked with a typed covered wage: a branch that closes during February, and a
// person who leaves at its end. Neither person has any status or day recorded.
test('after a technopark branch was closed or somebody has left no typed wage earns anything', async () => {
  const { owner, companyId, savePerson, ofPerson, person } = await centre();
  const { id: workplaceId } = await owner.call('destek.isyeriKaydet', {
    companyId,
    name: 'Teknokent',
    kind: 'teknokent_subesi',
    validTo: '2026-02-10',
  });
  const { id: personnelId } = await savePerson({ personRef: 'T-1', pathway: '4691', workplaceId });
  const covered = async (period: string) => {
    const wage = { companyId, personnelId, period, grossMinor: 200_000_00, coveredWageMinor: 200_000_00 };
    return (await owner.call('argeBordro.ucretTesvik', wage)).withholding.coveredWage.value;
  };
  // February still holds open days of the branch, so the typed wage is accepted whole. March has
  // none and gives 0.
  expect([await covered('2026-02'), await covered('2026-03')]).toEqual(['200000', '0']);

  const wage = { ...ofPerson, period: '2026-03', grossMinor: 200_000_00, coveredWageMinor: 200_000_00 };
  await owner.call('argeBordro.hesapKaydet', wage);
  // The exit is entered after March was saved, so the live result falls to 0 and the saved one is
  // reported as outdated.
  await savePerson({ id: person.id, version: person.version, exitDate: '2026-02-28' });
  const { withholding } = await owner.call('argeBordro.ucretTesvik', wage);
  expect(withholding.coveredWage.value).toBe('0');
  const { attention } = await owner.call('argeBordro.hesaplar', { companyId });
  expect(attention).toEqual([expect.stringContaining('28.02.2026 tarihinde işten ayrıldı')]);
});

// In a technopark the project's acceptance and exit decide which days count. The test moves
// through the states before acceptance, accepted, planned end passed, and left.
test('a saved incentive is told to hold days after its project had left the technopark', async () => {
  const { owner, companyId, project, savePerson, day } = await centre();
  const branch = { companyId, name: 'Teknokent', kind: 'teknokent_subesi' } as const;
  const { id: workplaceId } = await owner.call('destek.isyeriKaydet', branch);
  const { id: personnelId } = await savePerson({ personRef: 'T-1', pathway: '4691', workplaceId });
  // The two days lie on either side of the exit on 10 February that is recorded at the end.
  for (const workDate of ['2026-02-02', '2026-02-20']) await day({ personnelId, workDate });
  let registration = await owner.call('teknokent.kabulKaydet', {
    companyId,
    projectId: project.id,
    zoneName: 'Vadi',
    managerCompany: 'Vadi A.Ş.',
    plannedEndDate: '2026-02-28',
  });
  // Each event raises the version of the registration, so the answer replaces `registration` and
  // the next event passes the current version.
  const happens = async (kind: 'basvuru' | 'kabul' | 'cikis', eventDate: string) => {
    const { id: registrationId, version } = registration;
    const event = { companyId, registrationId, version, kind, eventDate, ref: 'K-1' };
    registration = (await owner.call('teknokent.olayEkle', event)).registration;
  };
  const waived = async (period: string) => {
    const wage = { companyId, personnelId, period, grossMinor: 150_000_00 };
    const { withholding, premium } = await owner.call('argeBordro.ucretTesvik', wage);
    return [withholding.withholdingIncentive.value, premium.support.value];
  };
  const warnings = async (period: string) => {
    const wage = { companyId, personnelId, period, grossMinor: 150_000_00 };
    return (await owner.call('argeBordro.ucretTesvik', wage)).withholding.warnings.join(' ');
  };
  // Weekly rest belongs to no project. It is recorded to show that it earns nothing by itself
  // while the project's days don't count.
  const weekend = { personnelId, projectId: null, category: 'hafta_tatili' };
  await day({ ...weekend, workDate: '2026-02-07' });
  // Without an acceptance nothing is waived, and the warning asks for that event.
  expect(await waived('2026-02')).toEqual(['0', '0']);
  expect(await warnings('2026-02')).toContain('Kabul olayını kaydedin');
  await happens('basvuru', '2025-11-01');
  await happens('kabul', '2025-12-01');
  // These days fall between the application on 1 November and the acceptance on 1 December 2025,
  // so they still earn nothing, and neither does the rest day of that week.
  for (const workDate of ['2025-11-03', '2025-11-04']) await day({ personnelId, workDate });
  await day({ ...weekend, workDate: '2025-11-08' });
  expect(await waived('2025-11')).toEqual(['0', '0']);
  // The same February days count as soon as the acceptance lies before them, without being entered
  // again.
  expect(Number((await waived('2026-02'))[0])).toBeGreaterThan(10_000);
  await day({ personnelId, workDate: '2026-03-02' });
  expect(await warnings('2026-02')).not.toContain('olayını kaydedin');
  // The planned end of 28 February has passed by March. This gives a warning of its own, different
  // from the one about a missing acceptance.
  expect(await warnings('2026-03')).toContain('28.02.2026 tarihinde doldurdu');
  await owner.call('argeBordro.hesapKaydet', {
    companyId,
    personnelId,
    period: '2026-02',
    grossMinor: 200_000_00,
  });
  const told = async () => (await owner.call('argeBordro.hesaplar', { companyId })).attention;
  expect(await told()).toEqual([]);
  // The exit lies between the two February days. The saved result was worked out with both, so it
  // now holds 20 February wrongly and is told so.
  await happens('cikis', '2026-02-10');
  expect(await told()).toEqual([expect.stringContaining('10.02.2026 tarihinde bölgeden ayrıldı')]);
});

// A staff day on a project has a twin in the project's ledger. The test takes the pair through a
// changed role, a cost, more minutes, an allocation, the archive, the way back and a change into
// leave.
test('a day on a project is the same time in the project’s ledger, through every change', async () => {
  const { owner, db, companyId, project, status, day, setStatus, entry } = await centre();
  // The role is entered wrongly on purpose; correcting it below must rename the role in the ledger
  // entry that already exists.
  const wrong = await status({ role: 'teknisyen' });
  const saved = await day();
  const mirrored = { projectId: project.id, minutes: 300, personRef: 'AR-1', roleText: 'Araştırmacı' };
  expect(entry(saved.timeEntryId)?.roleText).toBe('Teknisyen');
  // Correcting the status writes the ledger entry again, which takes that entry from version 1 to
  // version 2, the version passed to the next call.
  await status({ id: wrong.id, version: wrong.version });
  expect(entry(saved.timeEntryId)).toMatchObject(mirrored);
  // The project's side may add a cost as long as the minutes stay as the staff record has them.
  // The attempt with 60 minutes that follows is sent back to the staff's screen.
  await owner.call('destek.zamanKaydet', {
    companyId,
    projectId: project.id,
    id: saved.timeEntryId ?? '',
    version: 2,
    personRef: 'AR-1',
    workDate: '2026-03-02',
    minutes: 300,
    costMinor: 1_250_00,
  });
  await expect(
    owner.call('destek.zamanKaydet', {
      companyId,
      projectId: project.id,
      id: saved.timeEntryId ?? '',
      version: 3,
      personRef: 'AR-1',
      workDate: '2026-03-02',
      minutes: 60,
      costMinor: 1_250_00,
    }),
  ).rejects.toThrow('Ar-Ge Personeli ve Zaman Kayıtları ekranında');
  const longer = await day({ id: saved.id, version: saved.version, minutes: 480 });
  // More minutes from the staff's side reach the entry, and the cost entered on the project's side
  // survives.
  expect(entry(saved.timeEntryId)).toMatchObject({ minutes: 480, costMinor: 1_250_00 });
  // The date already holds 480 minutes, so one more would make 481 against a normal day of 480.
  await expect(day({ minutes: 1 })).rejects.toThrow('normal süre 481 dakikadır');

  // The support and its allocation are written straight through the store, because the test needs
  // their state and not the calls that usually create them.
  const repo = systemContext(db, TEST_TIME);
  const support = saveWithHistory(destekSupports, { companyId, title: 'Hibe', benefitKind: 'hibe' }, repo);
  const share = saveWithHistory(
    destekAllocations,
    {
      companyId,
      supportId: support.id,
      sourceKind: 'zaman',
      sourceId: saved.timeEntryId ?? '',
      mode: 'tutar',
      resolvedMinor: 900_00,
    },
    repo,
  );
  // Time that a support has been charged with can't be archived, since the allocation refers to
  // the ledger entry by its id.
  await expect(setStatus('gun', longer)).rejects.toThrow('bir desteğe tahsis edilmiş');
  const isAllocated = async () => {
    const wage = { companyId, personnelId: longer.personnelId, period: '2026-03', grossMinor: 100_00 };
    return (await owner.call('argeBordro.ucretTesvik', wage)).grant.allocated;
  };
  expect(await isAllocated()).toBe(true);
  // A refused support no longer counts as allocated for the wage, but the allocation itself is
  // still active. It goes on blocking changes to the day until it is archived below.
  saveWithHistory(destekSupports, { id: support.id, version: 1, decision: 'reddedildi' }, repo);
  expect(await isAllocated()).toBe(false);
  await expect(day({ ...longer, minutes: 60 })).rejects.toThrow('tahsis edilmiş');
  saveWithHistory(destekAllocations, { id: share.id, version: 1, status: 'arsiv' }, repo);
  // With the allocation archived, the staff day can follow, and it takes its ledger entry along.
  // An archived entry can't be edited from the project's side either.
  await setStatus('gun', longer);
  const archived = entry(saved.timeEntryId);
  expect(archived?.status).toBe('arsiv');
  await expect(
    owner.call('destek.zamanKaydet', {
      companyId,
      projectId: project.id,
      id: archived?.id,
      version: archived?.version,
      personRef: 'AR-1',
      workDate: '2026-03-02',
      minutes: 60,
    }),
  ).rejects.toThrow('Arşivdeki kayıt düzenlenemez');

  // The day has been filled meanwhile.
  const other = await day({ minutes: 60 });
  // Bringing the day back would add its 480 minutes to the 60 entered meanwhile, 540 in all. Its
  // version is 3 after the creation, the change to 480 minutes and the archiving.
  await expect(setStatus('gun', { id: saved.id, version: 3 }, 'aktif')).rejects.toThrow('normal süre 540');
  await setStatus('gun', other);
  await setStatus('gun', { id: saved.id, version: 3 }, 'aktif');
  expect(entry(saved.timeEntryId)).toMatchObject({ status: 'aktif', minutes: 480 });
  // Leave is no project time, even though the helper still sends the project. The day loses its
  // link, and the ledger entry is archived instead of deleted.
  const leave = await day({ id: saved.id, version: 4, category: 'yillik_izin' });
  expect([leave.timeEntryId, entry(saved.timeEntryId)?.status]).toEqual([null, 'arsiv']);
});

// Uniqueness is checked when a record is created, when it is renamed and when it is reactivated;
// otherwise a detour through the archive would allow duplicates.
test('a code, a status and a task stay unambiguous, also when they come back from the archive', async () => {
  const { owner, person, savePerson, ofPerson, project, status, day, setStatus } = await centre();
  await expect(savePerson()).rejects.toThrow('Bu personel koduyla etkin bir kayıt zaten var');
  // The first status has no end, so one that starts on 15 March overlaps it. Archiving the first
  // makes room for the second and blocks its own return.
  const first = await status();
  await expect(status({ validFrom: '2026-03-15' })).rejects.toThrow('2026-01-01 tarihli statü kaydıyla');
  await setStatus('durum', first);
  await status({ validFrom: '2026-03-15' });
  await expect(setStatus('durum', { id: first.id, version: 2 }, 'aktif')).rejects.toThrow('çakışıyor');

  const time = await day();
  await setStatus('gun', time);
  // Codes are compared without regard to case, so "ar-1" collides with "AR-1".
  await expect(savePerson({ personRef: 'ar-1' })).rejects.toThrow('Bu personel koduyla');
  // The person already has records under the old code, so the code itself is fixed.
  const renamed = { id: person.id, version: person.version, personRef: 'AR-9' };
  await expect(savePerson(renamed)).rejects.toThrow('kodu değiştirilemez');
  await setStatus('personel', person);
  await expect(day()).rejects.toThrow('Arşivdeki personele kayıt eklenemez');
  // An archived person can still be edited, here from version 2 to 3, but gets no new days. His
  // code is free for the new person that follows.
  await savePerson({ id: person.id, version: 2, displayName: 'Ayşe' });
  const other = await savePerson();
  // The new AR-1 holds the code now, so the archived one can't come back beside it.
  await expect(setStatus('personel', { id: person.id, version: 3 }, 'aktif')).rejects.toThrow('Aynı kodlu');
  // A record of one person isn't edited through another.
  await expect(day({ ...time, personnelId: other.id })).rejects.toThrow('Önce yeniden etkinleştirin');
  // The label joins the project's code and title, so the task can be read without looking the
  // project up.
  const task = await owner.call('argeBordro.gorevKaydet', {
    ...ofPerson,
    personnelId: other.id,
    projectId: project.id,
    task: 'Sürücü',
  });
  expect(task.projectLabel).toBe('P-1 · Yeni motor');
});

// Correcting a record that already refers to an archived project or workplace is allowed, while
// choosing an archived project for a new record is not.
test('who worked at a project or workplace that is archived since can still be corrected', async () => {
  const { owner, companyId, person, savePerson, ofPerson, project, day, setStatus } = await centre();
  const task = { ...ofPerson, projectId: project.id, task: 'Sürücü' };
  const assignment = await owner.call('argeBordro.gorevKaydet', task);
  // The day names its workplace expressly, so both of its references are archived before it is
  // corrected.
  const worked = await day({ workplaceId: person.workplaceId });
  const archive = (target: 'proje' | 'isyeri', id: string, version: number) =>
    owner.call('destek.durumDegistir', {
      companyId,
      target,
      id,
      version,
      status: 'arsiv',
      reason: 'Kapandı',
    });
  await archive('isyeri', person.workplaceId ?? '', 1);
  await archive('proje', project.id, project.version);
  await savePerson({ id: person.id, version: person.version, displayName: 'Ayşe' });
  await owner.call('argeBordro.gorevKaydet', { ...task, id: assignment.id, version: 1, task: 'Motor' });
  const { id, version, workplaceId } = worked;
  // Project and workplace are sent unchanged, and just the minutes differ.
  const corrected = await day({ id, version, workplaceId, minutes: 240 });
  expect(corrected.minutes).toBe(240);
  // Archiving and reactivating the person works although his workplace stays in the archive.
  await setStatus('personel', { id: person.id, version: 2 });
  await setStatus('personel', { id: person.id, version: 3 }, 'aktif');
  // The same project is refused here because this is a new day and not a correction.
  await expect(day({ minutes: 10 })).rejects.toThrow('Arşivdeki proje seçilemez');
});

// Follows one month from the time records to the matrix, the live result, two saved results and
// three reports.
test('the month tells whose time counts, and the saved incentive stays as it was worked out', async () => {
  const { owner, companyId, ofPerson, project, status, day, savePerson } = await centre();
  await status();
  // Three records make 500 minutes: 300 inside and 100 outside of projects on 2 March, and 100 of
  // remote work on 3 March.
  await day();
  await day({ category: 'proje_disi', minutes: 100, projectId: null });
  await day({ workDate: '2026-03-03', category: 'uzaktan', minutes: 100 });
  // AR-2 left in January, so the March matrix lists one person, not two.
  const left = await savePerson({ personRef: 'AR-2', exitDate: '2026-01-31' });
  // The 75 remote minutes are 20 % of 375, the sum of 300 inside and these 75. The other 25 are in
  // excess, and the share is 375 / 500 = 0.75.
  const month = await owner.call('argeBordro.matris', { companyId, period: '2026-03' });
  // Of 300 minutes inside, 75 may be added from outside.
  expect(month).toMatchObject({
    total: 1,
    rows: [
      {
        days: [
          { normal: 400, categories: ['merkez_ici', 'proje_disi'] },
          { normal: 100, overtime: 0 },
        ],
        time: { covered: '300', remoteCovered: '75', remoteExcess: '25', outOfScope: '100' },
        coverage: { lower: '0.75', upper: '0.75' },
        fullTimeEquivalent: { value: null },
      },
    ],
    quotas: [{ pathway: '5746', argeDesignCount: 1, supportCount: 0, status: 'uygun' }],
  });
  const wage = { ...ofPerson, period: '2026-03', grossMinor: 200_000_00, cumulativeBaseMinor: 300_000_00 };
  // The gross of 200,000 times the share of 0.75 gives the covered 150,000. The rate of 0.95 goes
  // with the doctorate that the helper's status records.
  const result = await owner.call('argeBordro.ucretTesvik', wage);
  expect(result).toMatchObject({
    withholding: {
      ok: true,
      coveredWage: { value: '150000' },
      rate: { value: '0.95' },
      // The year's decision may grant the other 25 minutes, too.
      warnings: expect.arrayContaining([expect.stringContaining('kanundaki %20')]),
    },
    premium: { eligibility: 'bilgi-eksik' },
    grant: { allocated: false },
  });
  await owner.call('argeBordro.hesapKaydet', wage);
  // The second save leaves the first result in place and marks it as replaced. The list shows the
  // newest first, and the first one still holds the amounts it was saved with.
  const second = await owner.call('argeBordro.hesapKaydet', { ...wage, grossMinor: 190_000_00 });
  expect((await owner.call('argeBordro.hesaplar', { companyId })).runs).toMatchObject([
    { id: second.id, personRef: 'AR-1', resultStatus: 'tahmini', isReplaced: false },
    { coveredWageMinor: 150_000_00, isReplaced: true },
  ]);
  // The report takes the later result with 190,000 alone; the first one's gross of 200,000 must
  // not appear.
  const text = await reportText(owner, ARGE_REPORT_CODE, { sirket: companyId, ay: '2026-03' });
  for (const part of ['Araştırmacı', '%75', '190.000,00', 'Sonraki adımlar', 'AR-1: eksik personel'])
    expect(text).toContain(part);
  // Of a person's two results for the month the later one counts.
  expect(text).not.toContain('200.000,00');
  // The summary report shows one person for March and the waived tax of the newest result, not the
  // sum of both.
  const [last] = (await owner.call('argeBordro.hesaplar', { companyId })).runs;
  expect(await reportText(owner, destekRaporCode('bordro'), { sirket: companyId })).toContain(
    `Mart 2026 1 ${minorToMoneyText(last?.withholdingMinor ?? 0)}`,
  );

  // Nobody entered what the hours cost, until the month's wages stand among the project's expenses.
  const hours = () =>
    reportText(owner, destekRaporCode('personel-zaman'), { sirket: companyId, ay: '2026-03' });
  // The digits stand for the minutes, whose number isn't the point here. The check is that the
  // cost is still awaited.
  expect(await hours()).toMatch(/AR-1 \d+ Bilgi bekleniyor/);
  await owner.call('destek.giderKaydet', {
    companyId,
    projectId: project.id,
    kind: 'personel',
    expenseDate: '2026-03-31',
    description: 'Mart ücretleri',
    amountMinor: 190_000_00,
  });
  expect(await hours()).not.toContain('kaydın tutarı yok');

  // Who had left can't have worked; one of both records is wrong.
  await day({ personnelId: left.id });
  // The answer is a covered wage of 0 marked as partial, not an error, so the user can see the
  // contradiction between the exit and the day.
  const { withholding } = await owner.call('argeBordro.ucretTesvik', { ...wage, personnelId: left.id });
  expect(withholding.coveredWage).toMatchObject({ value: '0', status: 'kismi' });
});

// March 2026 has twenty full working days and a half one on the 19th, as the 20th is a holiday.
// With 2 March recorded, twenty dates remain without a record.
test('a month’s wage is covered only for the days of research, and days without a record are told', async () => {
  const { owner, person, savePerson, ofPerson, status, day } = await centre();
  await savePerson({ id: person.id, version: person.version, hireDate: '2024-01-02' });
  const researcher = await status();
  await day({ minutes: 480 });
  // Null premium days mean that the user typed none.
  const covered = async (days: number | null = null) => {
    const wage = { ...ofPerson, period: '2026-03', grossMinor: 210_000_00, cumulativeBaseMinor: 0, days };
    return (await owner.call('argeBordro.ucretTesvik', wage)).withholding.coveredWage;
  };
  const note = (days: number) => expect.stringContaining(`Ayın ${days} iş gününde süre kaydı yok`);
  expect(await covered()).toMatchObject({ value: '210000', status: 'tahmini', note: note(20) });
  // Premium days tell of unpaid leave, of which there is nothing to record.
  expect(await covered(12)).toMatchObject({ status: 'tahmini', note: note(1) });
  expect(await covered(11)).toMatchObject({ value: '210000', status: 'kesin' });
  await status({ id: researcher.id, version: researcher.version, validTo: '2026-03-15' });
  // Ten working days of research, ten and a half of something else: the 19th is the eve of a holiday.
  const half = { value: '102439.02', note: note(9) };
  expect(await covered()).toMatchObject(half);
  // Of a month that went on in unpaid leave the wage is that of the research.
  expect(await covered(15)).toMatchObject({ value: '210000' });
  // Saying expressly that the rest of the month is out of scope gives the same amount as leaving
  // it without a status.
  await status({ validFrom: '2026-03-16', role: 'kapsam_disi' });
  expect(await covered()).toMatchObject(half);
});

// The one record lies on the day of the certificate, and nothing is recorded before it. The days
// before still weigh on the wage: 205,000 × 10.5 / 20.5 = 105,000.
test('a wage is covered only from the day on which its centre was certified, whether the days before are recorded or not', async () => {
  const { owner, companyId, person, ofPerson, status, day } = await centre();
  await status();
  await day({ workDate: '2026-03-16', minutes: 480 });
  // The centre is tied to the person's workplace, so its certificate date applies to his days.
  await owner.call('argeInd.merkezKaydet', {
    companyId,
    workplaceId: person.workplaceId,
    centerKind: 'arge_merkezi',
    name: 'Gebze',
    filePhase: 'belgelendi',
    certificateRef: 'B-1',
    certificateDate: '2026-03-16',
    minimumRoles: [],
  });
  const wage = { ...ofPerson, period: '2026-03', grossMinor: 205_000_00, cumulativeBaseMinor: 0 };
  const covered = async () =>
    (await owner.call('argeBordro.ucretTesvik', wage)).withholding.coveredWage.value;
  // Ten working days before, ten and a half since.
  expect(await covered()).toBe('105000');
});

// One worked and two sick days of equal length share 90,000. If the sick days were paid, the
// research has a third of it; if not, the whole wage belongs to the worked day.
test('sick days that nobody paid take nothing from the covered wage of the others', async () => {
  const { owner, ofPerson, status, day } = await centre();
  await status();
  await day({ minutes: 480 });
  const sick = { category: 'rapor', minutes: 480, projectId: null };
  for (const workDate of ['2026-03-03', '2026-03-04']) await day({ ...sick, workDate });
  const covered = async (days: number | null) => {
    const wage = { ...ofPerson, period: '2026-03', grossMinor: 90_000_00, cumulativeBaseMinor: 0, days };
    return (await owner.call('argeBordro.ucretTesvik', wage)).withholding.coveredWage.value;
  };
  // Fewer than thirty premium days show that the sick days went unpaid. `map` also passes the
  // index, which `covered` ignores as long as it takes a single parameter.
  expect(await Promise.all([null, 30, 29].map(covered))).toEqual(['30000', '30000', '90000']);
});

// From 17 to 31 March there are fifteen premium days, worked out from the hire date because none
// are typed.
test('who joins within the month has the premium days of his employment', async () => {
  const { owner, companyId, person, savePerson, ofPerson } = await centre();
  const { id, version } = await savePerson({
    id: person.id,
    version: person.version,
    hireDate: '2026-03-17',
  });
  const amounts = { grossMinor: 250_000_00, coveredWageMinor: 250_000_00, cumulativeBaseMinor: 0 };
  const wage = { ...ofPerson, ...amounts, period: '2026-03' };
  const { premium } = await owner.call('argeBordro.ucretTesvik', wage);
  // Half of 21.75 less 2 % of fifteen days' ceiling.
  expect(premium.support.value).toBe('14677.71');
  await owner.call('argeBordro.hesapKaydet', wage);
  // One day later makes fourteen days, which changes the saved result's premium and is therefore
  // told.
  await savePerson({ id, version, hireDate: '2026-03-18' });
  const { attention } = await owner.call('argeBordro.hesaplar', { companyId });
  expect(attention).toEqual([expect.stringContaining('gün sayısı 15 idi, bugün 14')]);
});

// The first case is one continuous employment. In the second the insured person left in June 2025
// and came back in January 2026 under a further record, and the staff record still points to the
// former one.
test.each([null, '2025-06-30'])(
  'a month’s premium that another incentive has paid is supported no second time (hired again after %s)',
  async (exitDate) => {
    const { owner, companyId, person, savePerson, ofPerson, status } = await centre();
    const { id: workplaceId } = await owner.call('sgkTesvik.isyeriKaydet', { companyId, name: 'Gebze' });
    const [code, hireDate] = ['AR-1', '2025-01-06'];
    const { id } = await owner.call('sgkTesvik.calisanKaydet', { workplaceId, code, hireDate, exitDate });
    await savePerson({ id: person.id, version: person.version, sgkEmployeeId: id });
    // With the same hire date the import meets the existing record; with a new one it brings the
    // second employment.
    const back = [{ code, hireDate: exitDate ? '2026-01-05' : hireDate }];
    await owner.call('sgkTesvik.calisanTopluAktar', { workplaceId, rows: back });
    const [{ id: employeeId = '' } = {}] = await owner.call('sgkTesvik.calisanlar', { workplaceId });
    await status();
    const month = { period: '2026-02', grossMinor: 150_000_00, coveredWageMinor: 150_000_00 };
    const run = { ...ofPerson, ...month, cumulativeBaseMinor: 0 };
    await owner.call('argeBordro.hesapKaydet', run);
    const rows = [{ employeeId, fullMonthWageMinor: 150_000_00, days: 28 }];
    await owner.call('sgkTesvik.aylikKaydet', { workplaceId, period: '2026-02', rows });
    // Reads the usage row anew each time, since the update before has raised its version. It
    // returns the support and the number of messages.
    const declare = async (usedKey: string) => {
      const { items } = await owner.call('sgkTesvik.kullanim', { workplaceId, period: '2026-02' });
      const { id = '', version = 0 } = items[0] ?? {};
      await owner.call('sgkTesvik.kullanimGuncelle', { id, version, usedKey, accruedSupportMinor: 1_000_00 });
      const { premium } = await owner.call('argeBordro.ucretTesvik', run);
      return [
        premium.support.value,
        (await owner.call('argeBordro.hesaplar', { companyId })).attention.length,
      ];
    };
    // Under 05746 the support is the research staff's own and stays. Under another key the month's
    // premium is already used, so the support falls to 0 and the saved result is told.
    expect(await declare('05746')).toEqual([expect.stringMatching(/^[1-9]/), 0]);
    expect(await declare('06111')).toEqual(['0', 1]);
  },
);

// Hired on 30 March, the person has two working days, and the first holds 300 of 480 minutes. The
// covered wage is still the whole 20,000, but as an estimate.
test('a month of half recorded days covers no wage for sure', async () => {
  const { owner, person, savePerson, ofPerson, status, day } = await centre();
  await savePerson({ id: person.id, version: person.version, hireDate: '2026-03-30' });
  await status();
  // Three hours of the first day are missing.
  await day({ workDate: '2026-03-30' });
  const next = await day({ workDate: '2026-03-31', minutes: 480 });
  expect(next.minutes).toBe(480);
  const wage = { ...ofPerson, period: '2026-03', grossMinor: 20_000_00, cumulativeBaseMinor: 0 };
  const { withholding } = await owner.call('argeBordro.ucretTesvik', wage);
  const note = expect.stringContaining('Ayın 1 iş gününde kayıtlı süre');
  expect(withholding.coveredWage).toMatchObject({ value: '20000', status: 'tahmini', note });
});

// The month has two working days, 30 and 31 March. The test saves once with the second day open
// and once with both recorded.
test('a saved incentive hears of a day that its month lost, not of one that was added', async () => {
  const { owner, companyId, person, savePerson, ofPerson, status, day, setStatus } = await centre();
  await savePerson({ id: person.id, version: person.version, hireDate: '2026-03-30' });
  await status();
  const wage = { ...ofPerson, period: '2026-03', grossMinor: 20_000_00, cumulativeBaseMinor: 0 };
  const told = async () => (await owner.call('argeBordro.hesaplar', { companyId })).attention;
  await day({ workDate: '2026-03-30', minutes: 480 });
  await owner.call('argeBordro.hesapKaydet', wage);
  // Filling the open day doesn't contradict the saved result, whose share stays the same.
  const last = await day({ workDate: '2026-03-31', minutes: 480 });
  expect(await told()).toEqual([]);

  // Saved again with complete records, the result can now lose something: archiving the last day
  // leaves one date open.
  await owner.call('argeBordro.hesapKaydet', wage);
  await setStatus('gun', last);
  expect(await told()).toEqual([
    expect.stringContaining('iş günlerinin süre kaydı tam idi, bugün 1 günde eksik'),
  ]);
  // Archiving has raised the version by one. With the day back, the records agree with the saved
  // result again.
  await setStatus('gun', { id: last.id, version: last.version + 1 }, 'aktif');
  expect(await told()).toEqual([]);
});

// A workplace on the staff record holds for all months, whereas a status has dates. The move is
// therefore doubted for February, while a dated change of status leaves that month alone.
test('who has left research for an office keeps the incentives of the months before', async () => {
  const { owner, companyId, ofPerson, person, savePerson, status, day } = await centre();
  const researcher = await status();
  await day({ workDate: '2026-02-02' });
  await owner.call('argeBordro.hesapKaydet', { ...ofPerson, period: '2026-02', grossMinor: 150_000_00 });
  const told = async () => (await owner.call('argeBordro.hesaplar', { companyId })).attention;
  const office = await owner.call('destek.isyeriKaydet', { companyId, name: 'Merkez ofis', kind: 'diger' });
  const moved = await savePerson({ id: person.id, version: person.version, workplaceId: office.id });
  expect(await told()).toEqual([expect.stringContaining('“Merkez ofis” işyerine bu aydan sonra geçtiyse')]);
  // The helper's defaults put the person back in Gebze, which undoes the move before the dated way
  // is tried.
  await savePerson({ id: person.id, version: moved.version });
  await status({ id: researcher.id, version: researcher.version, validTo: '2026-02-28' });
  await status({ validFrom: '2026-03-01', role: 'kapsam_disi' });
  expect(await told()).toEqual([]);
});

// Goes through what a saved result depends on: the rate by diploma, the share by days, and the
// role. After each message the result is saved anew, so that the next change is measured from a
// quiet state.
test('a saved wage incentive hears of a corrected diploma and of days that were no project work', async () => {
  const { owner, companyId, ofPerson, status, day } = await centre();
  const doctor = await status({ programAreaOk: false });
  const days = [await day({ workDate: '2026-02-02' }), await day({ workDate: '2026-02-03' })];
  const save = (values: object = {}) =>
    owner.call('argeBordro.hesapKaydet', {
      ...ofPerson,
      period: '2026-02',
      grossMinor: 150_000_00,
      cumulativeBaseMinor: 1_020_000_00,
      ...values,
    });
  const told = async () => (await owner.call('argeBordro.hesaplar', { companyId })).attention;
  await save();
  expect(await told()).toEqual([]);
  // With the programme's area denied, a bachelor's degree gives 80 % instead of the doctorate's 95
  // %.
  await status({ id: doctor.id, version: doctor.version, educationLevel: 'lisans', programAreaOk: false });
  expect(await told()).toEqual([
    expect.stringMatching(/^AR-1, Şubat 2026: .*teşvik oranı %95 idi, bugün %80/),
  ]);
  await save();
  expect(await told()).toEqual([]);
  const { id, version } = days[0] ?? {};
  // Two days of 300 minutes each covered everything. Once one of them is outside of projects, half
  // is left.
  await day({ id, version, workDate: '2026-02-02', category: 'proje_disi', projectId: null });
  expect(await told()).toEqual([expect.stringContaining('kapsanan sürenin payı %100,00 idi, bugün %50,00')]);
  // A typed covered wage no longer follows the share of the days, so the changed day isn't told
  // any more.
  await save({ coveredWageMinor: 150_000_00 });
  expect(await told()).toEqual([]);
  // Nor does a wage that the user has typed outlive the person's role.
  await status({ id: doctor.id, version: doctor.version + 1, role: 'kapsam_disi', educationLevel: 'lisans' });
  expect(await told()).toEqual([expect.stringContaining('teşvik oranı %80 idi, bugün %0')]);
  // A month that gave nothing hears that it earns something after all.
  await save();
  expect(await told()).toEqual([]);
  // Without a role in `status` the helper's default researcher comes back, and the rate rises from
  // 0 to 80 %.
  await status({
    id: doctor.id,
    version: doctor.version + 2,
    educationLevel: 'lisans',
    programAreaOk: false,
  });
  expect(await told()).toEqual([expect.stringContaining('teşvik oranı %0 idi, bugün %80')]);
});

// Changes two legal values after a result was saved. The one that leaves the amounts alone must
// stay silent, so that not every correction raises a message.
test('a saved wage incentive hears of a corrected legal value that changes its amounts, and of no other', async () => {
  const { core, owner, companyId, ofPerson, status, day } = await centre();
  await status({ programAreaOk: false });
  await day({ workDate: '2026-02-02' });
  // With the conditions for the premium answered, the support is a definite amount that can be
  // compared.
  const answers = { noPremiumDebt: true, documentOnTime: true, premiumPaid: true, actuallyWorking: true };
  await owner.call('argeBordro.hesapKaydet', {
    ...ofPerson,
    ...answers,
    period: '2026-02',
    grossMinor: 100_000_00,
    cumulativeBaseMinor: 0,
    generalDiscountApplies: false,
  });
  // The clock moves on so that the corrections lie after the saved result.
  core.setNow('2026-03-20T09:10:00.000Z');
  const correct = async (code: string, value: string) => {
    await owner.call('uyum.parametreDuzenle', { code, value, validFrom: '2026-01-02', reason: 'Düzeltme' });
    return (await owner.call('argeBordro.hesaplar', { companyId })).attention;
  };
  // The corrected cap still doesn't cut a wage of 100,000, so no amount changes.
  expect(await correct('ARGE_UCRET_TAVAN_KATI', '35')).toEqual([]);
  // 21.75 % of 100,000 is 21,750. Half of it was 10,875; four tenths are 8,700.
  expect(await correct('ARGE_SGK_ISVEREN_PAYI', '0,4')).toEqual([
    expect.stringContaining('prim desteği 10.875,00 ₺ idi, bugün 8.700,00 ₺'),
  ]);
});

// The clock stands in 2027, a year whose tax brackets aren't entered yet. The result is saved
// without an amount for the waived tax, which the later message shows as a dash.
test('a month that was saved before its legal values were known hears of them', async () => {
  const { core, owner, companyId, ofPerson, status } = await centre();
  core.setNow('2027-02-03T09:00:00.000Z');
  await status();
  const wage = { period: '2027-01', grossMinor: 100_000_00, coveredWageMinor: 100_000_00 };
  await owner.call('argeBordro.hesapKaydet', { ...ofPerson, ...wage, cumulativeBaseMinor: 0 });
  const told = async () => (await owner.call('argeBordro.hesaplar', { companyId })).attention;
  expect(await told()).toEqual([]);
  core.setNow('2027-02-03T09:10:00.000Z');
  // Builds the four bracket limits from 1 to 4 million; together with a minimum wage of 40,000
  // they are entered from 1 January 2027 on.
  const brackets = ['1', '2', '3_UCRET', '4'].map((row, index) => [`GV_TARIFE_DILIM_${row}`, index + 1]);
  for (const [code, value] of [...brackets, ['ASGARI_UCRET_BRUT', 0.04]])
    await owner.call('uyum.parametreDuzenle', {
      code: String(code),
      value: String(Number(value) * 1_000_000),
      validFrom: '2027-01-01',
      reason: 'Yeni yıl',
    });
  expect(await told()).toEqual([expect.stringMatching(/^AR-1, Ocak 2027: .*terkin edilecek vergi — idi/)]);
});

// Two records stand for one person who changes place over the weekend of 14 and 15 March. The
// exemption is split between them and has to add up to that of a whole month.
test('who moves to a technopark within a month has the minimum wage’s exemption once', async () => {
  const { owner, companyId, person, savePerson, ofPerson, status, setStatus } = await centre();
  await status();
  const wage = { period: '2026-03', grossMinor: 100_000_00, coveredWageMinor: 100_000_00 };
  const exemptionOf = async (personnelId: string, cumulativeBaseMinor: number) =>
    owner.call('argeBordro.ucretTesvik', { companyId, personnelId, ...wage, cumulativeBaseMinor });
  // February gives a saved monthly wage of 100,000 to compare with, and March is saved before the
  // move so that it can become outdated.
  for (const period of ['2026-02', '2026-03'])
    await owner.call('argeBordro.hesapKaydet', {
      ...ofPerson,
      ...wage,
      period,
      cumulativeBaseMinor: 170_000_00,
    });
  // Taken before the move, this is the exemption of an undivided month and the measure for the sum
  // below.
  const whole = await exemptionOf(person.id, 170_000_00);

  await savePerson({ id: person.id, version: person.version, exitDate: '2026-03-13' });
  const zone = { companyId, name: 'Arı', kind: 'teknokent_subesi' } as const;
  const { id: workplaceId } = await owner.call('destek.isyeriKaydet', zone);
  const moved = { personRef: 'TK-1', pathway: '4691', workplaceId, hireDate: '2026-03-16' };
  const { id } = await savePerson(moved);
  await status({ personnelId: id, validFrom: '2026-03-16' });
  // The second record starts 85,000 higher in the year's tax base, because the first part of the
  // month comes before it.
  const parts = [await exemptionOf(person.id, 170_000_00), await exemptionOf(id, 255_000_00)];
  const sum = parts.reduce((all, { withholding }) => all + Number(withholding.minimumWageExemption.value), 0);
  expect(sum).toBeCloseTo(Number(whole.withholding.minimumWageExemption.value), 2);
  // Each record is told that it has the wage of a whole month.
  const isDoubted = ({ withholding }: typeof whole) =>
    withholding.warnings.some((text) => text.includes('Yalnız bu günlerin ücretini yazın'));
  const half = { companyId, personnelId: id, ...wage, grossMinor: 50_000_00, coveredWageMinor: 50_000_00 };
  const ofHalf = await owner.call('argeBordro.ucretTesvik', { ...half, cumulativeBaseMinor: 255_000_00 });
  // 100,000 is doubted for either half of the month but not for the whole one, and 50,000 for the
  // second half isn't doubted.
  expect([whole, ...parts, ofHalf].map(isDoubted)).toEqual([false, true, true, false]);
  expect((await owner.call('argeBordro.hesaplar', { companyId })).attention).toEqual([
    expect.stringContaining('istisnasındaki payı %100,00 idi, bugün'),
  ]);

  // Whoever lies in the archive since has earned his months all the same.
  const left = { id: person.id, version: 2 };
  const told = async () => (await owner.call('argeBordro.hesaplar', { companyId })).attention;
  // Archiving must leave the messages as they are, so they are compared with those from before and
  // not with a fixed text.
  const before = await told();
  await setStatus('personel', left);
  expect(await told()).toEqual(before);
  await setStatus('personel', { ...left, version: 3 }, 'aktif');

  // A name of its own tells that it is somebody else.
  await savePerson({ id: person.id, version: 4, exitDate: '2026-03-13', displayName: 'Ayşe Ak' });
  await savePerson({ ...moved, id, version: 1, displayName: 'Can Er' });
  expect((await exemptionOf(id, 255_000_00)).withholding.minimumWageExemption).toMatchObject({
    value: whole.withholding.minimumWageExemption.value,
  });
});

// January is saved with a full wage of 100,000, against which February's wage is judged. The cases
// vary the exit date and, after a raise to 130,000, the typed gross and premium days.
test.each([
  ['on the last working day has worked all of it', '2026-02-27', {}, 'kesin'],
  ['a day earlier hasn’t earned the wage of a whole one', '2026-02-26', {}, 'tahmini'],
  ['after a raise has its part of the new wage', '2026-02-20', { grossMinor: 86_667_00, days: 20 }, 'kesin'],
  ['after a raise has no thirty days', '2026-02-20', { grossMinor: 130_000_00, days: 30 }, 'tahmini'],
])('who leaves a month %s', async (_, exitDate, typed, status) => {
  // The helper is renamed because `status` is already the expected certainty of the case.
  const { owner, person, savePerson, ofPerson, status: saveStatus } = await centre();
  await saveStatus();
  const wage = { ...ofPerson, grossMinor: 100_000_00, coveredWageMinor: 100_000_00, cumulativeBaseMinor: 0 };
  await owner.call('argeBordro.hesapKaydet', { ...wage, period: '2026-01' });
  await savePerson({ id: person.id, version: person.version, exitDate });
  // `typed` is spread last and replaces the gross and the days. In the third case 86,667 is the
  // rounded 130,000 × 20 / 30, which fits an exit on the 20th; in the fourth, thirty days don't.
  const last = { ...wage, period: '2026-02', coveredWageMinor: 80_000_00, ...typed };
  const { withholding } = await owner.call('argeBordro.ucretTesvik', last);
  expect(withholding.withholdingIncentive.status).toBe(status);
});

// The same recorded day is asked about twice. Between the two questions just the project's link
// changes, so the fall from 100,000 to 0 comes from the project belonging to the centre.
test('a technopark waives no wages for work on the centre’s project', async () => {
  const { owner, companyId, project, savePerson, status, day } = await centre();
  const zone = { companyId, name: 'Arı', kind: 'teknokent_subesi' } as const;
  const { id: workplaceId } = await owner.call('destek.isyeriKaydet', zone);
  const { id: personnelId } = await savePerson({ personRef: 'TK-1', pathway: '4691', workplaceId });
  await status({ personnelId });
  await day({ personnelId, minutes: 480 });
  const wage = { companyId, personnelId, period: '2026-03', grossMinor: 100_000_00, cumulativeBaseMinor: 0 };
  const covered = async () => {
    const { withholding } = await owner.call('argeBordro.ucretTesvik', wage);
    return [withholding.coveredWage.value, withholding.warnings.join()];
  };
  // Before the link the warning must be absent, otherwise finding it afterwards would prove
  // nothing.
  expect(await covered()).toEqual(['100000', expect.not.stringContaining('merkezinin projesinde')]);
  const center = { companyId, centerKind: 'arge_merkezi', name: 'Motor' } as const;
  const { id: centerId } = await owner.call('argeInd.merkezKaydet', { ...center, minimumRoles: [] });
  const link = { beneficiaryPath: 'arge_merkezi', activityKind: 'arge' } as const;
  await owner.call('argeInd.projeBagiKaydet', { companyId, projectId: project.id, centerId, ...link });
  expect(await covered()).toEqual(['0', expect.stringContaining('merkezinin projesinde')]);
});

// The new centre's certificate starts on 1 March. If February were measured by the person's
// present workplace, his days there would lie before the certificate and be lost.
test('who moves to a centre that was certified later keeps the days worked in the former one', async () => {
  const { owner, companyId, person, savePerson, ofPerson, status, day } = await centre();
  await status();
  // The records name no workplace, so the former one isn't written on them when the person moves.
  for (const [workDate, category] of [
    ['2026-02-02', 'merkez_ici'],
    ['2026-02-03', 'yillik_izin'],
    ['2026-03-02', 'merkez_ici'],
  ] as const)
    await day({ workDate, category, minutes: 480, projectId: null });
  const place = { companyId, name: 'Tuzla', kind: 'arge_merkezi' } as const;
  const { id: workplaceId } = await owner.call('destek.isyeriKaydet', place);
  await owner.call('argeInd.merkezKaydet', {
    companyId,
    workplaceId,
    centerKind: 'arge_merkezi',
    name: 'Tuzla',
    filePhase: 'belgelendi',
    certificateRef: 'B-2',
    certificateDate: '2026-03-01',
    minimumRoles: [],
  });
  await savePerson({ id: person.id, version: person.version, workplaceId });
  // A day off names no workplace, whenever it is entered.
  await day({ workDate: '2026-02-04', category: 'yillik_izin', minutes: 480, projectId: null });
  const matrix = await owner.call('argeBordro.matris', { companyId, period: '2026-02' });
  // Three February days of 480 minutes make 1,440, and all of them are covered.
  expect(matrix.rows[0]?.coverage).toMatchObject({ lower: '1', denominatorMinutes: '1440' });
  const { records } = await owner.call('argeBordro.gunler', { ...ofPerson, period: '2026-03' });
  // The day in March stays without a workplace as well; the move doesn't write one into it.
  expect(records).toMatchObject([{ workplaceId: null }]);
});

// The person is marked as IT staff from 1 March on. February's remote work therefore stays in the
// group of the others, and March's goes to that of IT staff.
test('who became IT staff later shares the others’ limit of remote work in the months before', async () => {
  const { owner, companyId, person, savePerson, status, day } = await centre();
  await status();
  for (const workDate of ['2026-02-02', '2026-03-02']) await day({ workDate, category: 'uzaktan' });
  const { id, version } = person;
  await savePerson({ id, version, informatics: true, informaticsFrom: '2026-03-01' });
  const groupsOf = async (period: string) =>
    (await owner.call('argeBordro.matris', { companyId, period })).remote.groups.map(({ group }) => group);
  expect([await groupsOf('2026-02'), await groupsOf('2026-03')]).toEqual([['diger'], ['bilisim']]);
});

// The one support person has no researcher beside him, so the quota is exceeded. The typed covered
// wage doesn't make the incentive certain, and the note names the quota.
test('nobody is promised the incentive of support staff beyond the quota', async () => {
  const { owner, ofPerson, status, day } = await centre();
  await status({ role: 'destek_personeli' });
  await day();
  const wage = { ...ofPerson, period: '2026-03', grossMinor: 60_000_00, coveredWageMinor: 60_000_00 };
  const { status: certainty, withholding } = await owner.call('argeBordro.ucretTesvik', {
    ...wage,
    cumulativeBaseMinor: 0,
  });
  expect([certainty, withholding.withholdingIncentive.note]).toEqual([
    'tahmini',
    expect.stringContaining('kotası aşılmış'),
  ]);
});

// A result can also be outdated by somebody else's records: the quota is counted over all staff,
// not just over the person whose wage was saved.
test('a saved incentive of support staff hears of a colleague who was recorded since and exceeds the quota', async () => {
  const { owner, companyId, ofPerson, savePerson, status, day } = await centre();
  const colleague = async (personRef: string, role: string) => {
    const { id: personnelId } = await savePerson({ personRef });
    await status({ personnelId, role });
    await day({ personnelId });
  };
  await status({ role: 'destek_personeli' });
  await day();
  // Ten researchers, AR-2 to AR-11, stand beside the one support person when the result is saved.
  for (let at = 2; at <= 11; at++) await colleague(`AR-${at}`, 'arastirmaci');
  await owner.call('argeBordro.hesapKaydet', {
    ...ofPerson,
    period: '2026-03',
    grossMinor: 60_000_00,
    coveredWageMinor: 60_000_00,
    cumulativeBaseMinor: 0,
  });
  const attention = async () => (await owner.call('argeBordro.hesaplar', { companyId })).attention;
  // An eleventh researcher can only widen the quota, so nothing is told. The second support person
  // then exceeds it.
  await colleague('AR-12', 'arastirmaci');
  expect(await attention()).toEqual([]);
  await colleague('D-2', 'destek_personeli');
  expect(await attention()).toEqual([
    expect.stringContaining('destek personeli kotası aşılmamış idi, bugün aşılmış'),
  ]);
});

// One support person beside five researchers exceeds the quota of the technopark until the firm's
// total head count is known.
test('the month’s report grants a small technopark firm the quota that its saved results were given', async () => {
  const { owner, companyId, ofPerson, savePerson, status } = await centre();
  await savePerson({ id: ofPerson.personnelId, version: 1, pathway: '4691' });
  await status({ role: 'destek_personeli' });
  for (let at = 2; at <= 6; at++) {
    const { id: personnelId } = await savePerson({ personRef: `AR-${at}`, pathway: '4691' });
    await status({ personnelId });
  }
  const report = () => reportText(owner, ARGE_REPORT_CODE, { sirket: companyId, ay: '2026-03' });
  const isOver = expect.stringContaining('1 kişi aşıyor');
  expect(await report()).toEqual(isOver);
  // The head count of 14 is entered with the wage result and nowhere else. The report gets it
  // through `headcountOf(runs)`, which is why saving this result changes the quota that the report
  // shows.
  const wage = { ...ofPerson, period: '2026-03', grossMinor: 60_000_00, totalPersonnelCount: 14 };
  await owner.call('argeBordro.hesapKaydet', wage);
  expect(await report()).not.toEqual(isOver);
});

// Two statuses follow each other without a gap, the first with a bachelor's degree until 17 March,
// the second with the doctorate from the 18th.
test('a diploma that comes amid a month is said to change the rate of its later days', async () => {
  const { owner, ofPerson, status, day } = await centre();
  await status({ educationLevel: 'lisans', programAreaOk: false, validTo: '2026-03-17' });
  await status({ validFrom: '2026-03-18' });
  await day();
  const waived = async (period: string) => {
    const wage = { ...ofPerson, period, grossMinor: 200_000_00, cumulativeBaseMinor: 0 };
    const { withholding } = await owner.call('argeBordro.ucretTesvik', wage);
    return [withholding.rate.value, withholding.warnings.join()];
  };
  // The recorded day, 2 March, falls under the first status, so March gets 0.8 and a warning with
  // the dates of the later diploma. April lies wholly under the doctorate and needs no such
  // warning.
  expect(await waived('2026-03')).toEqual(['0.8', expect.stringContaining('18.03.2026 – 31.03.2026')]);
  await day({ workDate: '2026-04-01' });
  expect(await waived('2026-04')).toEqual(['0.95', expect.not.stringContaining('Diploma')]);
});
