/*
 * Checks actions that demand a reason: archiving companies in bulk, deleting periods in bulk and
 * closing a finding. Each scenario prepares its own records, acts through the screen and confirms
 * with a reason. It then reads back both the records and the audit trail, so a success message
 * alone is not enough. The records left unticked, or still open, are compared too, to show that
 * the action went no further than it should.
 */
import type { OperationName } from '#shared/contracts/registry.ts';
import { confirmDialog } from '../actions/dialogs.ts';
import { analyze, mizanYukle } from '../actions/uploads.ts';
import { mizanCsv } from '../fixtures/trial-balance.ts';
import { newPeriod, ownCompany, select } from '../scene/company.ts';
import type { Scene } from '../scene/scene.ts';
import { User } from '../user.ts';

/** The reason that the audit trail keeps of the latest such action. */
async function keptReason(scene: Scene, action: OperationName): Promise<string | null | undefined> {
  // One row is enough as long as the list starts with the newest. An empty trail gives undefined,
  // which differs from an entry whose reason is null.
  const { rows } = await scene.call('denetim.list', { action, limit: 1 });
  return rows[0]?.reason;
}

/** Ticked companies go to the archive together; the others stay. */
export async function topluArsiv(scene: Scene): Promise<void> {
  const { window } = scene.stage;
  const user = new User(window);
  const ids: string[] = [];
  // The number is worked out before the push, so the codes run from WP109-1 to WP109-3. The row
  // labels pressed below are built from these codes and names.
  for (const name of ['Birinci', 'İkinci', 'Üçüncü'])
    ids.push(await ownCompany(scene, { code: `WP109-${ids.length + 1}`, name: `${name} Toplu A.Ş.` }));
  await user.opens('/yonetim/sirketler');
  await user.presses('WP109-1 · Birinci Toplu A.Ş. satırını seç');
  await user.presses('WP109-3 · Üçüncü Toplu A.Ş. satırını seç');
  await user.presses('Arşive al');
  // The scenario's short name is part of the reason, so an entry left by another scenario does not
  // pass for this one.
  const reason = `${scene.shortName} smoke sınaması için toplu işlem.`;
  scene.check('gerekçe onaylandı', await confirmDialog(window, 'Arşive al', reason));
  await user.sees('2 şirket işlendi.');
  // Archived companies must be asked for, otherwise the two that were archived could not be found
  // by their ids.
  const companies = await scene.call('companies.list', { includeArchived: true });
  // Mapping over the ids keeps the order of creation, so the unticked second company must be the
  // one that is still active.
  const statuses = ids.map((id) => companies.find((company) => company.id === id)?.status);
  scene.check('durumlar', statuses, ['arsiv', 'aktif', 'arsiv']);
  scene.check('saklanan gerekçe', await keptReason(scene, 'companies.bulkArchive'), reason);
}

/** Ticked periods without records are deleted together. */
export async function topluSil(scene: Scene): Promise<void> {
  const { window } = scene.stage;
  const user = new User(window);
  const companyId = await ownCompany(scene, { name: 'Boş Dönemler A.Ş.' });
  for (const year of [2023, 2024, 2025]) await newPeriod(scene, companyId, year);
  await select(scene, companyId);
  await user.opens('/yonetim/sirketler');
  await user.presses('2023 satırını seç');
  await user.presses('2024 satırını seç');
  await user.presses('Kalıcı sil');
  const reason = `${scene.shortName} smoke sınaması için toplu işlem.`;
  scene.check('gerekçe onaylandı', await confirmDialog(window, 'Kalıcı sil', reason));
  await user.sees('2 dönem işlendi.');
  // Only the unticked year may remain out of the three.
  const left = await scene.call('periods.list', { companyId });
  scene.check(
    'kalan dönemler',
    left.map(({ label }) => label),
    ['2025'],
  );
  scene.check('saklanan gerekçe', await keptReason(scene, 'periods.bulkDelete'), reason);
}

/** A finding is closed with a reason and keeps it. */
export async function bulguKapatma(scene: Scene): Promise<void> {
  const { window } = scene.stage;
  const user = new User(window);
  const companyId = await ownCompany(scene, { name: 'Bulgulu Şirket A.Ş.' });
  const periodId = await newPeriod(scene, companyId, 2025);
  // Whoever owes everything within a year gets a finding for it.
  const text = mizanCsv([
    { accountCode: '100', accountName: 'Kasa', debitBalance: '2750.5', creditBalance: 0 },
    { accountCode: '320', accountName: 'Satıcılar', debitBalance: 0, creditBalance: 2000 },
    { accountCode: '500', accountName: 'Sermaye', debitBalance: 0, creditBalance: '750.5' },
  ]);
  // The accounts balance: 2,750.50 in debit against 2,000 plus 750.50 in credit. The analysis has
  // to run before the findings are listed, as they come out of it.
  const draft = await mizanYukle(scene, { companyId, periodId }, 'bulgulu-mizan.csv', text);
  await analyze(scene, draft.id);
  // The total is taken before the closing and serves as the base for the last check.
  const {
    items: [finding],
    total,
  } = await scene.call('bulgu.liste', { companyId });
  if (!finding) throw new Error('Kısa vadeli borçlar bulgu üretmedi.');
  await select(scene, companyId, periodId);
  // The address names the finding, so its dialog opens without a search through the list.
  await user.opens(`/uyum/risk-masasi?bulgu=${finding.id}`);
  await user.presses('Çözüldü olarak kapat', '[role="dialog"]');
  const reason = `${scene.shortName} smoke sınaması: bulgu kapatma gerekçesi.`;
  scene.check('gerekçe onaylandı', await confirmDialog(window, 'Çözüldü olarak kapat', reason));
  await user.sees('Bulgu kapatıldı.');
  const closed = await scene.call('bulgu.liste', { companyId, statuses: ['cozuldu'] });
  scene.check(
    'kapanan bulgu',
    closed.items.map(({ id }) => id),
    [finding.id],
  );
  scene.check('saklanan gerekçe', await keptReason(scene, 'bulgu.cozuldu'), reason);
  // The list without a status filter must have shrunk by exactly one: with 3 findings before, 2
  // are left.
  scene.check('açık kalanlar', (await scene.call('bulgu.liste', { companyId })).total, total - 1);
}
