/*
 * Checks the setup wizard's stored state through its two operations, one that reads and one that
 * saves. A save must name the version last read, and postponing or completing is judged by its
 * time.
 */
import { expect, test } from 'vitest';
import { testCore } from '../../testing/test-core.ts';

test('the wizard resumes where it was left; the later of postponing and completing counts', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  expect(await owner.call('kaynak.kurulum', {})).toMatchObject({ status: 'yeni', version: 0 });

  const progress = { step: 20, origins: ['dosya' as const], companyId, sourceIds: [] };
  const saved = await owner.call('kaynak.kurulumKaydet', { ...progress, version: 0 });
  expect(saved).toMatchObject({ status: 'devam', step: 20, origins: ['dosya'], companyId, version: 1 });
  // The first save has raised the version to 1, so a second one that still names 0 is refused
  // instead of overwriting it.
  await expect(owner.call('kaynak.kurulumKaydet', { ...progress, version: 0 })).rejects.toMatchObject({
    code: 'SURUM_CAKISMASI',
  });
  // Postponed, completed, postponed again: each later action overrules the one before, although
  // the earlier moments stay stored.
  for (const [minute, action, status] of [
    [1, 'ertele', 'atlandi'],
    [2, 'tamamla', 'tamamlandi'],
    [3, 'ertele', 'atlandi'],
  ] as const) {
    core.setNow(`2026-01-15T10:0${minute}:00.000Z`);
    // Each save raises the version, so it is read afresh in every round.
    const { version } = await owner.call('kaynak.kurulum', {});
    expect(await owner.call('kaynak.kurulumKaydet', { ...progress, version, action })).toMatchObject({
      status,
    });
  }

  const reason = 'Yanlış açıldı';
  await owner.call('companies.sil', { id: companyId, version: 1, reason, confirm: 'SİL' });
  // The stored progress still names the deleted company; reading it back gives null, while the
  // status stays as it was.
  expect(await owner.call('kaynak.kurulum', {})).toMatchObject({ status: 'atlandi', companyId: null });
});

test('nobody saves a period of a company out of his reach', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  // This manager has no company assigned, so the period's company is out of his reach.
  const manager = await core.signedIn('yonetici', { allCompanies: false });
  const progress = { step: 10, origins: [], periodId, sourceIds: [], version: 0 };
  await expect(manager.call('kaynak.kurulumKaydet', progress)).rejects.toMatchObject({ code: 'YETKI_YOK' });
});
