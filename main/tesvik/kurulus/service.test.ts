/*
 * Tests the formation service through its contract calls, as a signed-in owner would use it, and
 * parseAnswers directly. Each service test calls setUp for its own core and company, so the tests
 * don't depend on each other. Within a test the order matters: saves send the version last read,
 * and later expectations count on the rows that earlier calls have changed.
 */
import { expect, test } from 'vitest';
import { KURULUS_REPORT_CODE } from '#shared/tesvik/kurulus/vocabulary.ts';
import { testCore } from '../../testing/test-core.ts';
import { reportText } from '../../testing/test-reports.ts';
import { parseAnswers } from './processes.ts';

// One row for each way through parseAnswers: a mixed object that keeps its text, an array, a bare
// null and broken JSON.
test.each([
  ['{"title":"Nakil","pay":3}', { title: 'Nakil' }],
  ['["title"]', {}],
  ['null', {}],
  ['{"title":', {}],
])('stored answers %s are read as far as they are texts', (text, answers) => {
  expect(parseAnswers(text)).toEqual(answers);
});

/**
 * Gives the helpers a company to work on. `start` opens a 'sube' process for it unless told
 * otherwise, and `detail` reads a process anew, which is how a test gets current versions.
 */
async function setUp() {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const company = (code: string, name: string) => owner.call('companies.create', { code, name });
  const { id: companyId } = await company('ADA', 'Ada A.Ş.');
  const start = (answers: Record<string, string>, kind: 'merkez_nakli' | 'sube' = 'sube', of = companyId) =>
    owner.call('kurulus.baslat', { companyId: of, kind, answers });
  const detail = (id: string) => owner.call('kurulus.detay', { companyId, id });
  return { core, owner, company, companyId, start, detail };
}

// Goes from a refused completion through refused entries to a real completion, and ends with a
// change that comes too late.
test('a process is completed once each step has its document, and then stands as it is', async () => {
  const { owner, companyId, start, detail } = await setUp();
  const { id } = await start(
    {
      title: 'Merkez nakli',
      hasCertificate: 'evet',
      hasResearchCentre: 'hayir',
      hasSupportProject: 'hayir',
      hasPayrollIncentive: 'hayir',
    },
    'merkez_nakli',
  );
  // The version is read right before each call, so the helper works again after the process row
  // has changed.
  const phase = async (to: 'tamamlandi' | 'hazirlik') =>
    owner.call('kurulus.asamaDegistir', {
      companyId,
      id,
      version: (await detail(id)).process.version,
      phase: to,
      reason: 'Bütün belgeler geldi',
    });
  // toThrow with a text accepts any message that contains it, so the open steps may be named in
  // the same message.
  await expect(phase('tamamlandi')).rejects.toThrow('2 teşvik devamı sorusu açık.');

  const { steps, devam } = await detail(id);
  const [first] = steps;
  if (!first) throw new Error('Adım yok.');
  const edited = ({ id: recordId, version }: { id: string; version: number }) => ({
    companyId,
    id: recordId,
    version,
  });
  // A blank reference doesn't count as a document for a finished step. The refusal leaves the row
  // alone, so the version read above is still good for the loop below.
  await expect(
    owner.call('kurulus.adimKaydet', { ...edited(first.record), state: 'tamam', evidenceRef: ' ' }),
  ).rejects.toMatchObject({ details: { issues: [{ path: 'evidenceRef' }] } });
  for (const { record } of steps)
    await owner.call('kurulus.adimKaydet', {
      ...edited(record),
      state: 'tamam',
      doneOn: '2026-01-12',
      evidenceRef: 'TSG 11500',
    });
  const [certificate, contribution] = devam;
  if (!certificate || !contribution) throw new Error('Soru yok.');
  // The contribution question takes an amount further down with another answer, so for it
  // 'sona_erer' is what rules the amount out.
  for (const [{ record }, answer] of [
    [certificate, 'yeni_basvuru'],
    [contribution, 'sona_erer'],
  ] as const)
    await expect(
      owner.call('kurulus.devamKaydet', { ...edited(record), answer, carriedMinor: 5 }),
    ).rejects.toMatchObject({ details: { issues: [{ path: 'carriedMinor' }] } });
  await owner.call('kurulus.devamKaydet', {
    ...edited(certificate.record),
    answer: 'devam_belgeli',
    authorityRef: 'Bakanlık yazısı 4411',
  });
  await owner.call('kurulus.devamKaydet', {
    ...edited(contribution.record),
    answer: 'devam_belgeli',
    authorityRef: 'Bakanlık yazısı 4411',
    carriedMinor: 1_250_000_50,
  });
  // With all steps documented and both questions answered nothing blocks any more, so the same
  // call that failed above now goes through.
  expect(await detail(id)).toMatchObject({ canComplete: true, blockers: [] });
  await phase('tamamlandi');
  // The loop has saved this step once, so version 2 is its current one. The refusal is thus due to
  // the ended process and not to an old version.
  await expect(
    owner.call('kurulus.adimKaydet', { ...edited(first.record), version: 2, state: 'bekliyor' }),
  ).rejects.toThrow('Sona ermiş süreç değiştirilemez.');
  // A completed process stays in the list with its counts, but the headline no longer treats it as
  // open.
  expect(await owner.call('kurulus.surecler', {})).toMatchObject({
    headline: 'Açık süreç yok; kayıtlı süreçlerin hepsi tamamlandı ya da vazgeçildi.',
    processes: [{ closed: steps.length, open: 0 }],
  });
});

// Follows the notice of an outdated card: absent before completion, present after it, and gone
// once the card has the new type.
test('a completed change of type says that the company’s card still has the old one', async () => {
  const { owner, companyId, detail } = await setUp();
  const { id } = await owner.call('kurulus.baslat', {
    companyId,
    kind: 'tur_degisikligi',
    answers: {
      title: 'Geçiş',
      fromType: 'LTD',
      toType: 'AS',
      reasonCapital: 'evet',
      hasCertificate: 'hayir',
      hasResearchCentre: 'hayir',
      hasSupportProject: 'hayir',
      hasPayrollIncentive: 'hayir',
    },
  });
  // The whole card is fetched because the update below sends it back with only the type changed.
  const company = (await owner.call('companies.list', {})).find((one) => one.id === companyId);
  if (!company) throw new Error('Şirket yok.');
  const { steps, process } = await detail(id);
  // Some steps may not be open from the start, so only those with the verdict 'acik' are filled
  // in.
  for (const { record, verdict } of steps)
    if (verdict === 'acik')
      await owner.call('kurulus.adimKaydet', {
        companyId,
        id: record.id,
        version: record.version,
        state: 'tamam',
        evidenceRef: 'TSG 11500',
      });
  // This version was read before the steps were saved. It still holds, because saving a step
  // doesn't touch the process row.
  const change = { companyId, id, version: process.version, reason: 'Tescil edildi' };
  const attention = async () => (await owner.call('kurulus.surecler', { companyId })).attention;
  // The card now has the type the process starts from. That alone gives no notice, as the process
  // isn't completed yet.
  await owner.call('companies.update', { ...company, companyType: 'LTD' });
  expect(await attention()).toEqual([]);
  await owner.call('kurulus.asamaDegistir', { ...change, phase: 'tamamlandi' });
  expect(await attention()).toEqual([expect.stringContaining('hâlâ Limited şirket')]);
  // `company` still holds the version from before the first update, hence the 1 added. The card no
  // longer matches fromType, and so the notice goes.
  await owner.call('companies.update', { ...company, version: company.version + 1, companyType: 'AS' });
  expect(await attention()).toEqual([]);
});

// Covers the empty list, the limits on advice, the company name in front of it, and archiving.
test('the list speaks of running processes only, and names the company when there are several', async () => {
  const { owner, company, companyId, start, detail } = await setUp();
  expect(await owner.call('kurulus.surecler', {})).toMatchObject({ attention: [], next: [], processes: [] });
  await expect(start({ title: ' ' })).rejects.toMatchObject({ details: { issues: [{ path: 'title' }] } });
  const { id } = await start({ title: 'Ankara', hasEmployees: 'hayir' });
  // What has only begun isn't good.
  const report = await reportText(owner, KURULUS_REPORT_CODE, { sirket: companyId });
  expect(report).toContain('derecelendirmez');
  expect(report).not.toMatch(/Düzey İyi/);
  const { next } = await owner.call('kurulus.surecler', { companyId });
  // Two entries are the most that one process may add. With a single company in the list, the
  // title alone stands in front.
  expect(next).toEqual(['Ankara: Yetkili organın kararını alın.', 'Ankara: Tescil ve ilanı tamamlayın.']);

  const { id: other } = await company('DENIZ', 'Deniz Ltd. Şti.');
  await start({ title: 'Bursa' }, 'sube', other);
  const both = await owner.call('kurulus.surecler', {});
  // A second company in the list puts the company's name before the title.
  expect(both.next.at(-1)).toBe('Deniz Ltd. Şti. · Bursa: Tescil ve ilanı tamamlayın.');
  // 13 is the sum of open steps over both processes, not the count of one.
  expect(both.headline).toMatch(/^2 süreç sürüyor; 13 kontrol adımı/);

  const change = { companyId, id, version: (await detail(id)).process.version, reason: 'Vazgeçildi' };
  await owner.call('kurulus.durumDegistir', { ...change, status: 'arsiv' });
  // The archived process is left out by default and comes back only on request.
  expect((await owner.call('kurulus.surecler', {})).processes).toHaveLength(1);
  expect((await owner.call('kurulus.surecler', { includeArchived: true })).processes).toHaveLength(2);
});
