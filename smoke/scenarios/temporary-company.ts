/*
 * Uploads and analyses a small trial balance in the temporary company, and counts what has reached
 * the main database before, during and after. The order matters: the company is chosen, its period
 * asked for, the file uploaded and analysed, the total read on screen, and only then is the
 * company left and its file awaited to vanish.
 */
import { GECICI_SIRKET_ID } from '#shared/contracts/temporary-company.ts';
import { analyze, mizanYukle } from '../actions/uploads.ts';
import { geciciSirketiBirak, geciciSirketSec } from '../company-picker.ts';
import { mizanCsv } from '../fixtures/trial-balance.ts';
import type { Scene } from '../scene/scene.ts';
import { anaVeriTabaniGeciciSayisi } from '../scene/second-core.ts';
import { until } from '../scene/until.ts';
import { User } from '../user.ts';

/**
 * Debits are 1.234,50 + 8.765,00 = 9.999,50, equal to the one credit; the same sum is the asset
 * total read on screen.
 */
const LINES = [
  { accountCode: '100', accountName: 'Kasa', debitBalance: '1234.5', creditBalance: 0 },
  { accountCode: '153', accountName: 'Ticari Mallar', debitBalance: 8765, creditBalance: 0 },
  { accountCode: '500', accountName: 'Sermaye', debitBalance: 0, creditBalance: '9999.5' },
];

/** What is analysed in the temporary company never reaches the program's own data and is gone when its user leaves. */
export async function geciciSirket(scene: Scene): Promise<void> {
  const { window, core } = scene.stage;
  const { gecici } = core.deps;
  const leaked = () => anaVeriTabaniGeciciSayisi(core);
  scene.check('önce sızıntı yok', leaked(), 0);
  // The scenario leaves the company itself; this serves a run that fails earlier, so it acts only
  // while the company is open.
  scene.atEnd(() => gecici.isOpen() && geciciSirketiBirak(window));
  scene.check('geçici şirket seçildi', await geciciSirketSec(window));

  const { periodId } = await scene.call('gecici.durum', {});
  if (!periodId) throw new Error('Geçici şirketin dönemi yok.');
  const place = { companyId: GECICI_SIRKET_ID, periodId };
  const draft = await mizanYukle(scene, place, 'gecici-mizan.csv', mizanCsv(LINES));
  await analyze(scene, draft.id);
  const user = new User(window);
  await user.opens('/analiz/mali-tablolar');
  await user.reads({ 'Aktif (Varlıklar) Toplamı': ['9.999,50'] });
  scene.check('açıkken sızıntı yok', leaked(), 0);
  // Without this, an empty list after leaving would prove nothing.
  scene.check('verisi kendi dosyasındadır', gecici.list().length > 0);

  scene.check('geçici şirketten ayrılındı', await geciciSirketiBirak(window));
  // The window's last calls may still hold its database for a while.
  await until(() => gecici.list().length === 0, 'Ayrılınca geçici şirketin dosyası silinmedi.');
  scene.check('sonra sızıntı yok', leaked(), 0);
}
