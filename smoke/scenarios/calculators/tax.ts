/*
 * Calls the car expense calculation directly, without opening a screen, and compares its figures
 * for one rented car.
 */
import type { Scene } from '../../scene/scene.ts';

/** Of a monthly rent of 42.000 the law lets 37.000 count in 2025. */
export async function smokeVergiHesapStep(scene: Scene): Promise<void> {
  const { durum, kalemler, dogrulanmali, parametreler } = await scene.call('vergiHesap.binekOto', {
    companyId: scene.stage.companyId,
    girdi: { yil: 2025, araclar: [{ edinme: 'kiralama', aylikKiraMinor: 42_000_00, ayAdedi: 1 }] },
  });
  // An absent key gives undefined instead of throwing here, so the check below receives no figure
  // for it.
  const amountOf = (wanted: string) => kalemler.find(({ key }) => key === wanted)?.figure.value;
  scene.check('durum', durum, 'hesaplandi');
  scene.check('binekKira', amountOf('kiraIndirilebilir'), '37000');
  // What stays outside the limit for the single month: 42.000 − 37.000.
  scene.check('toplamKkeg', amountOf('toplamKkeg'), '5000');
  scene.check('dogrulanmali', dogrulanmali, false);
  scene.check(
    'parametreler',
    parametreler.map(({ code }) => code),
    ['BINEK_AYLIK_KIRA_HADDI'],
  );
}
