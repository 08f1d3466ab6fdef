import { activeSection } from '../actions/help-frame.ts';
import { choosePaletteRow, closePalette, openPalette, paletteRows } from '../actions/palette.ts';
import { afterPaint, settle, waitUntil } from '../probes.ts';
import { ownCompany, select } from '../scene/company.ts';
import type { Scene } from '../scene/scene.ts';
import { User } from '../user.ts';

const currentPath = ({ stage }: Scene) => stage.window.run<string>('location.hash');

/** A few letters lead to a screen. */
export async function paletleEkrana(scene: Scene): Promise<void> {
  const { window } = scene.stage;
  await openPalette(window, 'vergi takv', 'Vergi Takvimi');
  const [first = ''] = await paletteRows(window);
  scene.check('ilk sonuç', first.includes('Vergi Takvimi'));
  await choosePaletteRow(window);
  await settle(window);
  scene.check('açılan ekran', await currentPath(scene), '#/uyum/vergi-takvimi');
}

/** A customer is found by a part of his name, and the palette leaves without a trace. */
export async function paletleKayda(scene: Scene): Promise<void> {
  const { window } = scene.stage;
  const companyId = await ownCompany(scene, { name: 'Kayıt Arayan A.Ş.' });
  await scene.call('musteri.customerCreate', { companyId, title: 'Iğdır Şeker Pazarlama' });
  await select(scene, companyId);
  await openPalette(window, 'ığdır şek', 'Iğdır Şeker Pazarlama');
  const rows = await paletteRows(window);
  scene.check('müşteri bulundu', rows.filter((row) => row.includes('Iğdır Şeker Pazarlama')).length, 1);
  const before = await currentPath(scene);
  await closePalette(window);
  scene.check('palet kapandı', await paletteRows(window), []);
  scene.check('ekran değişmedi', await currentPath(scene), before);
}

/** A record opened from the middle of a list has the focus, and Back leads to where the list was left. */
export async function listeyeDonus(scene: Scene): Promise<void> {
  const { window } = scene.stage;
  const user = new User(window);
  const companyId = await ownCompany(scene, { name: 'Uzun Listeli A.Ş.' });
  for (let number = 11; number <= 60; number++)
    await scene.call('musteri.customerCreate', { companyId, title: `Müşteri ${number}` });
  await select(scene, companyId);
  await user.presses('Müşteri', 'nav');
  await user.presses('Müşteri Dosyaları', 'nav');
  await user.sees('Müşteri 60', 'main');
  await window.run(`document.querySelector('main').scrollTop = 700`);
  await afterPaint(window);
  await user.opensRow('Müşteri 40');
  const opened = `location.hash.startsWith('#/musteri/dosya?') && document.activeElement?.matches('main')`;
  scene.check('açılan kaydın odağı', await waitUntil(window, opened));
  await window.run('history.back()');
  await waitUntil(window, `document.querySelector('main').scrollTop === 700`);
  scene.check('listenin yeri', await window.run(`document.querySelector('main').scrollTop`), 700);
}

/** The booklet opens at the topic of the screen that asked for it, and at a section within it. */
export async function yardimKonusu(scene: Scene): Promise<void> {
  const { window } = scene.stage;
  const user = new User(window);
  await user.opens('/yonetim/yardim?konu=%2Fyonetim%2Fsirketler');
  scene.check('ekranın konusu', await activeSection(window, 'yonetim-sirketler'), 'yonetim-sirketler');
  const section = 'yonetim-sirketler--birden-cok-kaydi-birlikte-islemek';
  await user.opens(`/yonetim/yardim?konu=${section}`);
  scene.check('konunun bölümü', await activeSection(window, section), section);
}

/** The application menu leads away from a half-filled drawer only when its user agrees. */
export async function yarimFormdanAyrilma(scene: Scene): Promise<void> {
  const { window } = scene.stage;
  const user = new User(window);
  await user.opens('/banka/bankalar');
  await user.presses('Yeni banka');
  await user.writes('Banka unvanı', 'Ova Bank', '[role="dialog"]');
  await user.opens('/yonetim/yardim');
  await user.presses('Vazgeç', '[role="alertdialog"]');
  await settle(window);
  scene.check('ekran değişmedi', await currentPath(scene), '#/banka/bankalar');
  await user.opens('/yonetim/yardim');
  await user.presses('Değişiklikleri bırak', '[role="alertdialog"]');
  await settle(window);
  scene.check('menünün ekranı', (await currentPath(scene)).split('?')[0], '#/yonetim/yardim');
}
