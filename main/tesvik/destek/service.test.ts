/*
 * Exercises the support module through its operations, as a signed-in owner would call them, and
 * checks both the answers and the Turkish refusals. Every test begins with company(), which sets
 * up its own core and company and hands back short helpers. Amounts go in as minor units, so
 * 900_00 is 900 lira, while figures come back as text in lira, such as '900'. Saves and status
 * changes carry the record's version, which rises by one with each change, so many steps depend on
 * the exact order of those before them.
 */
import { expect, test } from 'vitest';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { systemContext } from '../../db/history/save.ts';
import { insertCalcSnapshot } from '../../db/stores/karar/calc-snapshots.ts';
import { TEST_TIME, testCore } from '../../testing/test-core.ts';

/**
 * One reason serves for all status changes and for those edits that are refused without one, such
 * as a changed decision.
 */
const reason = 'Kurum yazısı geldi';
/**
 * The sources that a programme version needs, except the date on which they were checked: the
 * first test relies on that gap. The hash is in capitals to show that it is saved in lower case.
 */
const SOURCED = {
  lawRef: '5746',
  officialUrl: 'https://example.org',
  documentVersion: '2026/1',
  documentHash: 'AB'.repeat(32),
} as const;

/**
 * The helpers close over this company's id and owner. Their defaults come before the spread, so a
 * test names just the fields that matter to it and can override any default.
 */
async function company() {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const program = (code: string) =>
    owner.call('destek.programKaydet', { code, name: `Program ${code}`, institution: 'TÜBİTAK' });
  type Project = Partial<OperationInput<'destek.projeKaydet'>>;
  // The default code is P1, so a test that wants a second project beside an active one must pass
  // another code.
  const project = (changed: Project = {}) =>
    owner.call('destek.projeKaydet', { companyId, code: 'P1', title: 'Sensör projesi', ...changed });
  type Support = Partial<OperationInput<'destek.destekKaydet'>>;
  const support = (changed: Support = {}) =>
    owner.call('destek.destekKaydet', { companyId, title: 'Hibe', benefitKind: 'hibe', ...changed });
  // Takes the version from the record handed in. After a change made elsewhere the caller must
  // pass the new number itself, as in { ...half, version: 2 }.
  const setStatus = (
    target: OperationInput<'destek.durumDegistir'>['target'],
    { id, version }: { id: string; version: number },
    status: 'aktif' | 'arsiv',
  ) => owner.call('destek.durumDegistir', { companyId, target, id, version, status, reason });
  return { core, owner, companyId, program, project, support, setStatus };
}

test('a version is calculable once its sources stand and somebody has verified it', async () => {
  const { owner, program } = await company();
  // With an empty catalogue the headline says so and nothing calls for attention.
  expect(await owner.call('destek.katalog', {})).toMatchObject({
    headline: expect.stringContaining('Katalog boş'),
    attention: [],
  });
  const { id: programId } = await program('1501');
  // No checkedOn here: a version marked as verified is refused, and the message names the missing
  // date.
  const values = { programId, versionLabel: '2026', ...SOURCED };
  await expect(owner.call('destek.surumKaydet', { ...values, verification: 'dogrulandi' })).rejects.toThrow(
    'eksik: kontrol tarihi.',
  );
  // Without a claim of verification the version is saved, but it isn't calculable and the
  // catalogue counts it among those that need attention.
  const draft = await owner.call('destek.surumKaydet', { ...values, checkedOn: '2026-01-10' });
  expect(draft).toMatchObject({ calculable: false, documentHash: 'ab'.repeat(32) });
  expect((await owner.call('destek.katalog', {})).attention).toEqual([
    expect.stringMatching(/^1 program sürümünün/),
  ]);
  // Spreading the saved draft carries its id and version 1 along, so this updates the same record
  // and yields version 2.
  const verified = await owner.call('destek.surumKaydet', { ...draft, verification: 'dogrulandi' });
  expect(verified).toMatchObject({ calculable: true, missingSources: [], version: 2 });
});

test('a rule follows its programme to a new code, and neither rule nor call stands twice', async () => {
  const { owner, program } = await company();
  const first = await program('1501');
  await program('KOS');
  const ban = { relation: 'birlikte_kullanilamaz', sourceRef: 'Yönerge md. 7' } as const;
  // Entered as KOS and 1501, the pair is stored as 1501 and KOS. The fixed order is what lets the
  // same pair be recognised whichever way round it is typed.
  const rule = await owner.call('destek.kuralKaydet', { programACode: 'KOS', programBCode: '1501', ...ban });
  expect(rule).toMatchObject({ programACode: '1501', programBCode: 'KOS', verified: true });
  // The same two programmes the other way round count as the same rule, even with no relation or
  // source given.
  await expect(
    owner.call('destek.kuralKaydet', { programACode: '1501', programBCode: 'KOS' }),
  ).rejects.toThrow('zaten kayıtlı');

  // The rename turns 1501 into TEYDEB, which sorts after KOS. The rule is read back with its sides
  // swapped and is still verified, so it follows the programme and not the old code.
  await owner.call('destek.programKaydet', { ...first, code: 'TEYDEB' });
  const [renamed] = (await owner.call('destek.katalog', {})).rules;
  expect(renamed).toMatchObject({ programACode: 'KOS', programBCode: 'TEYDEB', verified: true });

  const call = { programId: first.id, callNo: '2026/1', title: 'Çağrı', callStatus: 'acik' } as const;
  const old = await owner.call('destek.cagriKaydet', call);
  // The version is left out because each status change below needs its own: 1 to archive, 2 to
  // restore.
  const change = { target: 'cagri', id: old.id, reason } as const;
  const calls = async () => (await owner.call('destek.katalog', { includeArchived: true })).calls;
  // An open call without a closing date accepts applications; once archived it no longer does,
  // though its own status still says open.
  expect(await calls()).toMatchObject([{ acceptsApplications: true }]);
  await owner.call('destek.katalogDurum', { ...change, version: 1, status: 'arsiv' });
  expect(await calls()).toMatchObject([{ acceptsApplications: false }]);
  // Archiving frees the call number, so a second call 2026/1 can be saved. The old one then can't
  // come back, since two active calls would share the number.
  await owner.call('destek.cagriKaydet', call);
  await expect(owner.call('destek.katalogDurum', { ...change, version: 2, status: 'aktif' })).rejects.toThrow(
    '2026/1 numaralı bir çağrı zaten var',
  );
  const version = { programId: first.id, versionLabel: '2026' };
  // The same sequence for a programme version, where the label plays the part of the call number.
  const edition = {
    target: 'surum',
    id: (await owner.call('destek.surumKaydet', version)).id,
    reason,
  } as const;
  await owner.call('destek.katalogDurum', { ...edition, version: 1, status: 'arsiv' });
  await owner.call('destek.surumKaydet', version);
  await expect(
    owner.call('destek.katalogDurum', { ...edition, version: 2, status: 'aktif' }),
  ).rejects.toThrow('"2026" etiketli bir sürüm zaten var');
});

test('a new application needs an open call, an old commitment its approval', async () => {
  const { owner, program, project, setStatus } = await company();
  const { id: programId } = await program('1501');
  const call = await owner.call('destek.cagriKaydet', {
    programId,
    title: 'Çağrı',
    callStatus: 'acik',
    closesOn: '2026-01-15',
  });
  // Saved while the call is still open, this project is the one that must survive the closing
  // below.
  const applied = await project({ programId, callId: call.id });
  // Moving the closing date one day earlier is enough to close the call for new applications.
  await owner.call('destek.cagriKaydet', { ...call, closesOn: '2026-01-14' });
  await expect(project({ code: 'P2', callId: call.id })).rejects.toThrow('başvuruya açık değil');
  // A project that is already running needs no open call, but it does need its approval number.
  await expect(project({ code: 'P2', phase: 'yurutuluyor' })).rejects.toThrow('onay numarası');
  const { projects } = await owner.call('destek.projeler', {});
  // The project that applied in time isn't refused afterwards; the list points out that its call
  // is closed.
  expect(projects[0]?.attention).toEqual([expect.stringContaining('çağrısı başvuruya açık değil')]);
  // Editing a project that already names the closed call still works: the call is kept, not chosen
  // anew.
  const renamed = await owner.call('destek.projeKaydet', { ...applied, title: 'Yeni ad' });

  // P1 is taken while the first project is active. Archiving it frees the code for the approved
  // project, and then the first can't be restored.
  await expect(project()).rejects.toThrow('zaten var');
  await setStatus('proje', renamed, 'arsiv');
  await project({ phase: 'kabul_edildi', approvalRef: 'K-1', approvalDate: '2025-06-01' });
  // Version 3 is right here: 1 on creation, 2 after the new title, 3 after archiving. The refusal
  // is thus about the code and not about a stale version.
  await expect(setStatus('proje', { ...renamed, version: 3 }, 'aktif')).rejects.toThrow('Aynı kodlu');
});

test('a source is never overdrawn, and stays as it is while supports draw on it', async () => {
  const { owner, companyId, project, support, setStatus } = await company();
  const { id: projectId } = await project({ budgetMinor: 900_00 });
  // The source on which all the allocations below draw: an expense of 1000 lira.
  const expense = await owner.call('destek.giderKaydet', {
    companyId,
    projectId,
    kind: 'malzeme',
    expenseDate: '2026-01-05',
    description: 'Sensör',
    amountMinor: 1000_00,
  });
  // Shared by three supports of 700, 200 and 700 lira; the second overrides the amount.
  const approved = { decision: 'onaylandi', amountState: 'kesin', amountMinor: 700_00 } as const;
  const [grant, other] = [
    await support(approved),
    await support({ ...approved, title: 'İkinci hibe', amountMinor: 200_00 }),
  ];
  const share = { companyId, sourceKind: 'gider', sourceId: expense.id } as const;
  const allocate = (supportId: string, amountMinor: number) =>
    owner.call('destek.tahsisKaydet', { ...share, supportId, amountMinor });
  // A share in percent is resolved against the expense: 60% of 1000 lira is 600. Being the first
  // support on this source, it raises no issue.
  const half = await owner.call('destek.tahsisKaydet', {
    ...share,
    supportId: grant.id,
    mode: 'yuzde',
    percent: '60',
  });
  expect(half).toMatchObject({ resolvedMinor: 600_00, issues: [] });
  // 1000 − 600 leaves 400 lira, so one kuruş more is refused and the message names the limit.
  await expect(allocate(other.id, 400_01)).rejects.toThrow('en çok 400,00 ₺');
  // The shares of many expenses are rounded, each by itself.
  const rounded = await allocate(other.id, 200_05);
  // The allocation exceeds its support of 200,00 by 5 kuruş, and such a small excess brings no
  // warning.
  expect((await owner.call('destek.destekler', {})).attention).toEqual([]);
  await setStatus('tahsis', rounded, 'arsiv');
  // 300 lira fit the source, so the allocation is saved, but two supports now share one expense
  // with no rule between their programmes. That is a warning, not a refusal.
  const rest = await allocate(other.id, 300_00);
  expect(rest.issues).toMatchObject([{ code: 'uyumluluk_dogrulanmali', severity: 'uyari' }]);
  // 600 + 300 of the 1000 lira are allocated, so 100 remain. The archived allocation counts
  // neither in the total nor in the remainder.
  expect(await owner.call('destek.tahsisler', {})).toMatchObject({
    total: 2,
    issueCounts: { engel: 0, uyari: 1 },
    allocations: [{ source: { remainingMinor: 100_00 } }, {}],
  });
  // Here the excess over the support's own amount is 100 lira, well beyond rounding, and is
  // pointed out.
  expect((await owner.call('destek.destekler', {})).attention).toEqual([
    expect.stringContaining('"İkinci hibe" desteğinin tahsisleri (300,00 ₺) desteğin tutarını (200,00 ₺)'),
  ]);

  // An expense can't shrink to 500 while 900 lira are allocated from it. A new description leaves
  // the amount alone and passes.
  await expect(owner.call('destek.giderKaydet', { ...expense, amountMinor: 500_00 })).rejects.toThrow(
    'tahsis edilmiş',
  );
  const described = await owner.call('destek.giderKaydet', { ...expense, description: 'Basınç sensörü' });
  // Neither end of an active allocation can be archived: first the expense is tried, then the
  // support.
  await expect(setStatus('gider', described, 'arsiv')).rejects.toThrow('tahsisleri arşive alın');
  await expect(setStatus('destek', grant, 'arsiv')).rejects.toThrow('etkin tahsisleri var');

  // A refused support gives its share back without its allocation being archived: the
  // shared-source warning goes, and 1000 − 600 leaves 400 lira for a third support.
  const refused = await owner.call('destek.destekKaydet', { ...other, decision: 'reddedildi', reason });
  expect((await owner.call('destek.tahsisler', {})).issueCounts).toMatchObject({ uyari: 0 });
  const third = await support({ ...approved, title: 'Üçüncü hibe' });
  await expect(allocate(third.id, 400_01)).rejects.toThrow('en çok 400,00 ₺');
  // Archived at once, so that the source has room again when the refused support is approved below
  // and its 300 lira count once more.
  await setStatus('tahsis', await allocate(third.id, 400_00), 'arsiv');
  await owner.call('destek.destekKaydet', { ...refused, decision: 'onaylandi', reason });
  await setStatus('tahsis', half, 'arsiv');
  await setStatus('tahsis', rest, 'arsiv');
  // With both allocations archived nothing draws on the expense, and the cut to 500 lira that was
  // refused above goes through.
  await owner.call('destek.giderKaydet', { ...described, amountMinor: 500_00 });
  // The percentage is resolved afresh on return: 60% of 500 is 300 lira, not the earlier 600.
  await setStatus('tahsis', { ...half, version: 2 }, 'aktif');
  // 500 − 300 leaves 200 lira, so the fixed share of 300 can't be restored. Restoring is checked
  // against the source just like a new allocation.
  await expect(setStatus('tahsis', { ...rest, version: 2 }, 'aktif')).rejects.toThrow('en çok 200,00 ₺');
  const { supports } = await owner.call('destek.destekler', { companyId });
  expect(supports.map(({ title, allocatedMinor }) => [title, allocatedMinor])).toEqual([
    ['Hibe', 300_00],
    ['Üçüncü hibe', 0],
    ['İkinci hibe', 0],
  ]);
  // The budget of 900 less the corrected expense of 500 leaves 400 lira.
  const { project: card } = await owner.call('destek.projeAyrinti', { companyId, projectId });
  expect([card.expenses.value, card.remaining.value]).toEqual(['500', '400']);
});

test('a project’s budget bears its staff once, as time or among the expenses', async () => {
  const { owner, companyId, project } = await company();
  const ofProject = { companyId, projectId: (await project({ budgetMinor: 900_00 })).id };
  // Functions rather than values, since each step below must read the project again.
  const remaining = async () => (await owner.call('destek.projeAyrinti', ofProject)).project.remaining.value;
  const next = async () => (await owner.call('destek.projeler', { companyId })).next;
  // A project without entries gets a suggestion to record them; the first working time makes it
  // disappear.
  expect(await next()).toEqual([expect.stringContaining('projeye girin')]);
  const day = '2026-01-05';
  const worked = { ...ofProject, personRef: 'P-1', workDate: day, minutes: 480, costMinor: 150_00 };
  // The time cost alone bears on the budget so far: 900 − 150 = 750.
  await owner.call('destek.zamanKaydet', worked);
  expect([await remaining(), await next()]).toEqual(['750', []]);
  // Wages for the same month replace the time cost instead of adding to it: 900 − 160 = 740, not
  // 590.
  await owner.call('destek.giderKaydet', {
    ...ofProject,
    kind: 'personel',
    expenseDate: day,
    description: 'Ocak bordrosu',
    amountMinor: 160_00,
  });
  expect(await remaining()).toBe('740');
  // January's wages don't bear February's work.
  await owner.call('destek.zamanKaydet', { ...worked, workDate: '2026-02-02', costMinor: 50_00 });
  // February has no wages entered, so its time cost counts beside January's wages: 740 − 50 = 690.
  expect(await remaining()).toBe('690');
  // A research centre's hours need no amounts beside its wages.
  const other = { companyId, projectId: (await project({ code: 'P-2' })).id };
  const timeCost = async () => (await owner.call('destek.projeAyrinti', other)).project.timeCost.value;
  await owner.call('destek.zamanKaydet', { ...worked, ...other, costMinor: null });
  // Hours without a cost make the time cost unknown, which is null and not zero.
  expect(await timeCost()).toBeNull();
  const wages = { kind: 'personel', expenseDate: day, description: 'Bordro', amountMinor: 160_00 } as const;
  await owner.call('destek.giderKaydet', { ...other, ...wages });
  // Once January's wages are among the expenses, the hours have nothing more to add, so the cost
  // is a known zero.
  expect(await timeCost()).toBe('0');
  // Hours in a month without wages make the sum unknown again, even though January is covered.
  await owner.call('destek.zamanKaydet', { ...worked, ...other, workDate: '2026-02-02', costMinor: null });
  expect(await timeCost()).toBeNull();
});

test('a project’s expenses are no sure sum while one of them may be entered twice', async () => {
  const { owner, companyId, project } = await company();
  const ofProject = { companyId, projectId: (await project()).id };
  const expense = { ...ofProject, kind: 'malzeme', expenseDate: '2026-01-05', amountMinor: 100_00 } as const;
  const status = async () => (await owner.call('destek.projeAyrinti', ofProject)).project.expenses.status;
  // Same day, kind and amount but different descriptions: these count as two expenses, and the sum
  // is certain.
  for (const description of ['Mıknatıs', 'Sensör'])
    await owner.call('destek.giderKaydet', { ...expense, description });
  expect(await status()).toBe('kesin');
  // Now an entry matches an earlier one in every field. It is saved all the same, but the sum
  // drops to an estimate.
  await owner.call('destek.giderKaydet', { ...expense, description: 'Sensör' });
  expect(await status()).toBe('tahmini');
});

test('a source is found however its name is typed', async () => {
  const { owner, companyId, project } = await company();
  // The description mixes dotted and dotless i in capitals, brackets and a percent sign, the
  // characters on which a plain search would stumble.
  await owner.call('destek.giderKaydet', {
    companyId,
    projectId: (await project()).id,
    kind: 'malzeme',
    expenseDate: '2026-01-05',
    description: 'IŞIK ölçer [%18] İadesi',
  });
  const found = async (search: string) =>
    (await owner.call('destek.tahsisKaynaklari', { companyId, kind: 'gider', search })).total;
  // Case and Turkish letters are folded, so "isik ÖLÇER" finds "IŞIK ölçer", and "[%18]" is taken
  // literally.
  expect(await Promise.all(['ışık', 'isik ÖLÇER', '[%18]', 'iadesi'].map(found))).toEqual([1, 1, 1, 1]);
  // Each of these would match if ?, *, % or [ ] worked as wildcards in a LIKE or GLOB pattern; as
  // plain text they match nothing.
  expect(await Promise.all(['?18', 'i*k', '%1%8', '[0-9]'].map(found))).toEqual([0, 0, 0, 0]);
});

test('a partner that has left stays with its records, and gets no new ones', async () => {
  const { owner, companyId, project, support, setStatus } = await company();
  const ofProject = { companyId, projectId: (await project()).id };
  const party = await owner.call('destek.tarafKaydet', { ...ofProject, name: 'Ortak', role: 'ortak' });
  // Project and party together, reused for records made before the partner leaves and for attempts
  // made afterwards.
  const own = { projectId: ofProject.projectId, partyId: party.id };
  const bought = { kind: 'malzeme', expenseDate: '2026-01-05', description: 'Sensör' } as const;
  const expense = await owner.call('destek.giderKaydet', { ...ofProject, ...own, ...bought });
  const grant = await support(own);
  await setStatus('taraf', party, 'arsiv');
  // Both records named the partner before it was archived, so they can still be edited; a new
  // support that names it is refused.
  await owner.call('destek.giderKaydet', { ...expense, amountMinor: 5 });
  await owner.call('destek.destekKaydet', { ...grant, decision: 'onaylandi', reason });
  await expect(support(own)).rejects.toThrow('Arşivdeki taraf seçilemez');
  // Version 2, because the approval above has already changed the grant once.
  const withdrawn = { ...grant, version: 2, decision: 'geri_alindi', reason } as const;
  // With the project archived too, the existing support can still be withdrawn. A new one now
  // fails on the project, which is checked before the party.
  await setStatus('proje', { id: ofProject.projectId, version: 1 }, 'arsiv');
  await owner.call('destek.destekKaydet', withdrawn);
  await expect(support(own)).rejects.toThrow('Arşivdeki proje seçilemez');
});

test('the total leaves out a partner’s support and those of archived projects', async () => {
  const { owner, companyId, project, support, setStatus } = await company();
  const opened = await project();
  const projectId = opened.id;
  const party = (name: string, isOwn: boolean) =>
    owner.call('destek.tarafKaydet', { companyId, projectId, name, role: 'ortak', isOwn });
  const [own, partner] = [await party('Ada', true), await party('Ortak', false)];
  const paid = { decision: 'onaylandi', amountState: 'kesin' } as const;
  // 100 lira for the company's own party, 900 for the partner and 7 without a project: the total
  // is 100 + 7 = 107, with one support left out.
  await support({ ...paid, projectId, partyId: own.id, amountMinor: 100_00 });
  await support({ ...paid, projectId, partyId: partner.id, amountMinor: 900_00 });
  await support({ ...paid, amountMinor: 7_00 });
  // The first eight characters hold the count and the word "destek", which is enough to tell how
  // many supports were left out.
  const view = async () => {
    const { summary, attention } = await owner.call('destek.destekler', { companyId });
    return [summary.benefitTotal?.value, attention[0]?.slice(0, 8)];
  };
  expect(await view()).toEqual(['107', '1 destek']);
  // Archiving the project takes its 100 lira out as well, so 7 remain and two supports are
  // reported as left out.
  await setStatus('proje', opened, 'arsiv');
  expect(await view()).toEqual(['7', '2 destek']);
});

test('an approved support of a cancelled project is pointed out', async () => {
  const { owner, companyId, project, support } = await company();
  const { id: projectId } = await project({ phase: 'iptal_edildi' });
  const paid = { decision: 'onaylandi', amountState: 'kesin', amountMinor: 5_00, projectId } as const;
  await support(paid);
  // The withdrawn support belongs to the same cancelled project but isn't mentioned, as it no
  // longer stands as approved.
  await support({ ...paid, title: 'Geri verilen', decision: 'geri_alindi' });
  const { attention } = await owner.call('destek.destekler', { companyId });
  expect(attention).toEqual([expect.stringContaining('"Hibe" iptal edilmiş bir projenin desteği')]);
});

test('what lies in the archive is not corrected there', async () => {
  const { owner, companyId, project, setStatus } = await company();
  const ofProject = { companyId, projectId: (await project()).id };
  const party = await owner.call('destek.tarafKaydet', { ...ofProject, name: 'Ortak', role: 'ortak' });
  await setStatus('taraf', party, 'arsiv');
  // Archiving raised the version to 2, so the refusal comes from the archive and not from a stale
  // version. The same object then serves to restore the party, after which version 3 can be
  // edited.
  const corrected = { ...party, version: 2, name: 'Yeni ortak' };
  await expect(owner.call('destek.tarafKaydet', corrected)).rejects.toThrow('Arşivdeki kayıt düzenlenemez');
  await setStatus('taraf', corrected, 'aktif');
  await owner.call('destek.tarafKaydet', { ...corrected, version: 3 });
});

test('a changed support marks the calculations of its period until somebody has dealt with them', async () => {
  const { core, owner, companyId, support, setStatus } = await company();
  const repo = systemContext(core.database.db, TEST_TIME);
  // Writes a snapshot straight to the store, because the test needs calculations to exist but not
  // to be right; the source id and date are what vary.
  const calculate = (sourceId: string, asOf: string) =>
    insertCalcSnapshot(repo, {
      sourceTable: 'calculations',
      sourceId,
      companyId,
      calcKind: 'kurumlar',
      asOf,
      engineVersion: '1',
      inputJson: '{}',
      documentLinksJson: '[]',
      parameterRefsJson: '[]',
      resultJson: '{}',
      resultHash: '',
      diffJson: null,
      reason: '',
    });
  // One calculation for 2024 and two snapshots of the same one for 2025. A support dated 2025
  // should mark the newer 2025 snapshot alone.
  calculate('eski', '2024-12-31');
  calculate('yeni', '2025-12-31');
  const newest = calculate('yeni', '2025-12-31');

  // A support that isn't decided yet changes no calculation, and neither does a new title.
  const applied = await support({ periodFrom: '2025-01-01' });
  expect(applied.impactCount).toBe(0);
  const titled = await owner.call('destek.destekKaydet', { ...applied, title: 'Yeni ad' });
  expect(titled.impactCount).toBe(0);
  const decided = { ...titled, decision: 'onaylandi', amountState: 'kesin', amountMinor: 5 } as const;
  // Decision, amount state and amount bear on calculations, so changing them without a reason is
  // refused, and the message lists the three fields.
  await expect(owner.call('destek.destekKaydet', decided)).rejects.toThrow('karar, tutar durumu, tutar');
  const approved = await owner.call('destek.destekKaydet', { ...decided, reason });
  expect(approved.impactCount).toBe(1);
  // The calculation of the period that it leaves rested on it, too.
  const moved = await owner.call('destek.destekKaydet', { ...approved, periodFrom: '2026-01-01', reason });
  expect(moved.impactCount).toBe(1);
  // Back to 2025, the third change to touch that period. All three fall on one open mark, which is
  // why it stands at version 3 below.
  const changed = await owner.call('destek.destekKaydet', { ...moved, periodFrom: '2025-01-01', reason });
  const impactsOf = async () => (await owner.call('destek.destekler', { includeArchived: true })).impacts;
  const [mark, ...others] = await impactsOf();
  expect(others).toEqual([]);
  expect(mark).toMatchObject({ calculationId: newest.id, action: 'yeniden_hesapla', version: 3 });

  if (!mark) throw new Error('Bir etki işareti bekleniyordu.');
  const solved = { companyId, id: mark.id, version: mark.version, reason };
  await owner.call('destek.etkiCoz', solved);
  // A mark can be resolved once; the second attempt is told so.
  await expect(owner.call('destek.etkiCoz', solved)).rejects.toThrow('zaten çözülmüş');
  // A resolved mark isn't reopened: archiving the support makes a new one beside it, so one is
  // active and one resolved.
  expect(await setStatus('destek', changed, 'arsiv')).toMatchObject({ impactCount: 1 });
  expect((await impactsOf()).map(({ status }) => status).sort()).toEqual(['aktif', 'cozuldu']);
  // The version is current and a reason is given, so what stops the edit is the archive.
  await expect(
    owner.call('destek.destekKaydet', { ...changed, version: changed.version + 1, title: 'Ad', reason }),
  ).rejects.toThrow('Arşivdeki destek kaydı düzenlenemez');
});

test('a total isn’t whole while an institution’s file has granted more than the support records tell', async () => {
  const { owner, companyId } = await company();
  const file = {
    companyId,
    title: 'Fuar',
    subprogram: 'kobigel',
    stage: 'izleme',
    decisionRef: 'K-1',
  } as const;
  const { id: fileId } = await owner.call('kos.dosyaKaydet', file);
  // Saves a granted line in the institution's file and returns a function that turns it into a
  // support record, so that the test decides when each record appears.
  const line = async (element: string, officialAmountMinor: number) => {
    const granted = { companyId, fileId, element, officialAmountMinor };
    const { id: lineId } = await owner.call('kos.destekSatiriKaydet', granted);
    return () => owner.call('kos.destekKaydiEsitle', { companyId, lineId });
  };
  const [first, second] = [await line('Makine', 500_00), await line('Yazılım', 300_00)];
  await first();
  const total = async () => (await owner.call('destek.destekler', { companyId })).summary.benefitTotal;
  // 800 lira are granted but just 500 are recorded: the sum is partial and names the missing line
  // by file and element.
  expect(await total()).toMatchObject({ value: '500', status: 'kismi', missing: ['Fuar · Yazılım'] });
  await second();
  // With both lines recorded, 500 + 300 gives 800 lira and nothing is missing.
  expect(await total()).toMatchObject({ value: '800', status: 'kesin' });
});
