/*
 * Starts two formation processes and carries the first one forward. Its steps and its "devam"
 * records come into being with the process, so they are read back and then saved with their own id
 * and version. The second process stays as it was started.
 */
import type { TestCore } from '#main/testing/test-core.ts';

/** A head-office move half done, and a branch just begun. */
export async function addFormationProcesses({ request }: TestCore, companyId: string): Promise<void> {
  const { id } = await request('kurulus.baslat', {
    companyId,
    kind: 'merkez_nakli',
    answers: {
      title: 'Merkezin Gebze Organize Sanayi Bölgesi’ne nakli',
      otherRegistry: 'evet',
      otherTaxOffice: 'evet',
      hasEmployees: 'evet',
      hasResearchCentre: 'hayir',
    },
  });
  await request('kurulus.baslat', {
    companyId,
    kind: 'sube',
    answers: { title: 'Ankara şubesi', ownBooks: 'hayir', incentivePlanned: 'hayir' },
  });
  const { steps, devam } = await request('kurulus.detay', { companyId, id });
  // Completes the first three steps and leaves any later ones open, so that the screen shows a
  // process under way.
  for (const { record } of steps.slice(0, 3))
    await request('kurulus.adimKaydet', {
      companyId,
      id: record.id,
      version: record.version,
      state: 'tamam',
      doneOn: '2026-01-12',
      evidenceRef: 'Ticaret Sicili Gazetesi 12.01.2026 / 11500',
    });
  const answers = [
    { answer: 'devam_belgeli', authorityRef: 'Bakanlık yazısı 14.01.2026 / 4411' },
    { answer: 'bilinmiyor', carriedMinor: 12_345_678_90 },
  ] as const;
  // Answers are matched to records by position; an answer without a record is skipped.
  for (const [index, answer] of answers.entries()) {
    const record = devam[index]?.record;
    if (record)
      await request('kurulus.devamKaydet', { companyId, id: record.id, version: record.version, ...answer });
  }
}
