// The road of an R&D project as a user walks it: its expenses, the grant that pays a part, the year's deduction, the report.

import { newPeriod, ownCompany, select } from '../scene/company.ts';
import type { Scene } from '../scene/scene.ts';
import { User } from '../user.ts';

const DIALOG = '[role="dialog"]';
/**
 * The question before finalizing has a role of its own, which the selector for dialogs does not
 * match. It also tells its button from the one on the page that bears the same word.
 */
const CONFIRMATION = '[role="alertdialog"]';
/**
 * %22 is an encoded double quote, so the address carries the year as a quoted text, yil="2024",
 * and not as a bare number.
 */
const deductionOf = (year: number) => `/tesvik/destek/arge-harcama?yil=%22${year}%22`;

/** A company of its own: the figures below are worked out by hand for this project alone. */
export async function argeIndirimi(scene: Scene): Promise<void> {
  const companyId = await ownCompany(scene, { code: 'ARGE', name: 'Fırın Makine A.Ş.', naceCode: '28.93' });
  await newPeriod(scene, companyId, 2025);
  await select(scene, companyId);
  const user = new User(scene.stage.window);
  // The steps build on each other: the grant needs the project and its expenses, and the year can
  // only show a base of 350.000 once the grant has been taken out of 500.000.
  const projectId = await enterProject(scene, user, companyId);
  await takeGrant(scene, user, companyId, projectId);
  await finalizeYear(user);
  await printReport(user);
  // Reads the outcome past the screen. If there is no period, the type is 'undefined' and the
  // check fails without throwing.
  const { periods } = await scene.call('argeInd.harcama', { companyId, year: 2024, kind: 'arge' });
  scene.check('yıl kesinleşti', typeof periods[0]?.finalizedAt, 'string');
}

/** 400.000 of material and 100.000 of tests. */
async function enterProject(scene: Scene, user: User, companyId: string): Promise<string> {
  await user.opens('/tesvik/destek/projeler');
  await user.presses('Proje ekle');
  await user.writes('Proje kodu', 'AR-1', DIALOG);
  await user.writes('Proje adı', 'Az yakan fırın', DIALOG);
  await user.writes('Bütçe', '600.000', DIALOG);
  await user.presses('Projeyi kaydet', DIALOG);
  await user.sees('Az yakan fırın', 'main table');
  // The id is not typed or read on the screen, so it is asked for by a call. The company was made
  // for this scenario and has this one project, which makes the first entry the right one.
  const { projects } = await scene.call('destek.projeler', { companyId });
  const projectId = projects[0]?.id ?? '';

  await user.opens(`/tesvik/destek/projeler?proje=${projectId}&kayit=gider`);
  for (const [description, amount] of [
    ['Refrakter tuğla', '400.000'],
    ['Isı deneyleri', '100.000'],
  ] as const) {
    // The form is opened anew for each expense, and the row is looked for in the table before the
    // next pass, so the second entry does not start before the first is listed.
    await user.presses('Gider / varlık ekle');
    await user.writes('Tarih', '2024-03-10', DIALOG);
    await user.writes('Açıklama', description, DIALOG);
    await user.writes('Tutar', amount, DIALOG);
    await user.presses('Gideri kaydet', DIALOG);
    await user.sees(description, 'main table');
  }
  // 600.000 of budget less 400.000 and 100.000 of expenses leaves 100.000.
  await user.sees('Kalan bütçe 100.000,00 ₺', 'main');
  return projectId;
}

/** A grant pays 150.000 of the material and is taken out of the base. */
async function takeGrant(scene: Scene, user: User, companyId: string, projectId: string): Promise<void> {
  const { items } = await scene.call('destek.giderler', { companyId, projectId });
  // Amounts in calls are in hundredths: 400_000_00 is 400.000,00 ₺. The amount tells the material
  // from the tests, which cost 100.000.
  const material = items.find(({ amountMinor }) => amountMinor === 400_000_00);
  const { id: supportId } = await scene.call('destek.destekKaydet', {
    companyId,
    projectId,
    title: 'Sanayi hibesi',
    benefitKind: 'hibe',
    decision: 'onaylandi',
    amountState: 'kesin',
    amountMinor: 150_000_00,
  });
  // The support only says that money was granted; the allocation ties it to one expense. Its id is
  // kept because the effect on the deduction is recorded per allocation further down.
  const { id: allocationId } = await scene.call('destek.tahsisKaydet', {
    companyId,
    supportId,
    sourceKind: 'gider',
    sourceId: material?.id ?? '',
    amountMinor: 150_000_00,
  });
  await user.opens('/tesvik/destek/tahsisler?sekme=tahsisler');
  await user.sees('Sanayi hibesi', 'main table');
  // 400.000 of material less the 150.000 allocated to it leaves 250.000 that the grant does not
  // pay.
  await user.sees('250.000,00', 'main table');

  await scene.call('argeInd.projeBagiKaydet', {
    companyId,
    projectId,
    beneficiaryPath: 'destekli_proje',
    activityKind: 'arge',
  });
  // Both expenses get the same class and basis, so the full 500.000 enters the base before the
  // grant is deducted.
  for (const { id: expenseId } of items)
    await scene.call('argeInd.giderSinifiKaydet', {
      companyId,
      expenseId,
      expenseClass: 'ilk_madde',
      deductionBasis: 'esas',
    });
  // With this effect the 150.000 come off: 500.000 - 150.000 = 350.000, the figure finalizeYear
  // looks for first.
  await scene.call('argeInd.hibeEtkisiKaydet', {
    companyId,
    allocationId,
    effect: 'dusulur',
    basisRef: '5746 sayılı Kanun md. 3/A',
  });
}

/** Of the right of 350.000 the earnings take 200.000; the rest goes to 2025, raised by that year's 25,49 %. */
async function finalizeYear(user: User): Promise<void> {
  await user.opens(deductionOf(2024));
  await user.sees('İndirime esas harcama 350.000,00 ₺', 'main');
  await user.opens(`${deductionOf(2024)}&sekme=donemler`);
  await user.presses('Dönem ekle');
  await user.writes('İndirim öncesi kazanç', '200.000', DIALOG);
  await user.writes('Önceki dönemden devreden indirim', '0', DIALOG);
  await user.writes('Önceki yılın merkez harcaması', '0', DIALOG);
  await user.presses('Dönemi kaydet', DIALOG);
  // 350.000 of right less 200.000 of earnings leaves 150.000 to carry over.
  await user.sees('Sonraki döneme devreden 150.000,00 ₺', 'main');
  // The first press, on the page, brings up the question; the second, inside it, finalizes the
  // year.
  await user.presses('Kesinleştir');
  await user.presses('Kesinleştir', CONFIRMATION);
  await user.sees('tarihinde kesinleşti.', 'main');

  await user.opens(`${deductionOf(2025)}&sekme=donemler`);
  // 2025 starts without a record. Only its earnings are typed in, so the amount carried over has
  // to come from the finalized 2024.
  await user.sees('Henüz kayıt yok', 'main');
  await user.presses('Dönem ekle');
  await user.writes('İndirim öncesi kazanç', '300.000', DIALOG);
  await user.presses('Dönemi kaydet', DIALOG);
  // 150.000 × 1,2549 = 188.235.
  await user.sees('Önceki dönemden devreden 188.235,00 ₺', 'main');
}

/**
 * Goes on from the page finalizeYear left open and navigates nowhere itself, so it has to run
 * after it.
 */
async function printReport(user: User): Promise<void> {
  await user.presses('Rapor al');
  await user.presses('PDF dosyasını kaydet', DIALOG);
  await user.sees('.pdf', DIALOG);
}
