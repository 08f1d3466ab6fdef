/*
 * Drives wizards in the window as a user would and compares what they show with amounts known
 * beforehand. The scenarios share one course: make a company, select it, open a wizard, then read
 * the page. Records that a wizard needs are stored through scene calls before it opens, and what a
 * wizard has stored is read back the same way afterwards.
 */
import { KDV_WIZARDS, type KdvWizard } from '#shared/tesvik/istisna/kdv/vocabulary.ts';
import { toolPath } from '#shared/vergi/paths.ts';
import { go } from '../../actions/calculator.ts';
import { waitForSelector } from '../../actions/fields.ts';
import { openFresh, runWizard } from '../../actions/wizard.ts';
import { waitUntil } from '../../probes.ts';
import { newPeriod, ownCompany, select } from '../../scene/company.ts';
import type { Scene } from '../../scene/scene.ts';
import { User } from '../../user.ts';

const FORMATION = '/tesvik/kurulus?sekme=sihirbaz&sihirbaz=merkez_nakli';

/** A wizard offers what was left half-way, and forgets it when the user starts anew. */
export async function yarimKalanSihirbaz(scene: Scene): Promise<void> {
  const { window } = scene.stage;
  const companyId = await ownCompany(scene, { name: 'Taşınan Merkez A.Ş.' });
  await select(scene, companyId);
  const user = new User(window);
  scene.check('sihirbaz açıldı', await openFresh(window, FORMATION));
  await user.writes('Sürecin adı', 'Yarım kalan nakil');
  // Leaves the half-filled form without starting the process. The return goes through go and not
  // openFresh, because the offer to continue has to be on the page for the next check.
  await go(window, '/');
  await go(window, FORMATION);
  scene.check('yarım kalan giriş önerildi', await waitForSelector(window, '[data-wizard-resume]'));
  // An expression evaluated in the page, used once inside a comparison and once by itself. If the
  // input is missing it gives undefined, which equals neither the typed name nor the empty text,
  // so an absent field can't pass for an emptied one.
  const typed = `document.querySelector('[data-wizard-field="title"] input')?.value`;
  await user.presses('Kaldığım yerden devam et');
  scene.check('yazılan geri geldi', await waitUntil(window, `${typed} === 'Yarım kalan nakil'`));
  // The field was filled again just before this, so finding it empty afterwards shows that the
  // draft was dropped and not merely hidden.
  scene.check('yeni başlandı', await openFresh(window, FORMATION));
  scene.check('alan boş', await window.run(typed), '');
  await user.writes('Sürecin adı', 'Ankara’ya nakil');
  await user.presses('Süreci başlat');
  await scene.shows('süreç', user.sees('Ankara’ya nakil', 'main table'));
  // A single title is expected: the abandoned draft must not have become a process beside the one
  // that was started.
  const { processes } = await scene.call('kurulus.surecler', { companyId });
  scene.check(
    'saklanan süreçler',
    processes.map(({ process }) => process.title),
    ['Ankara’ya nakil'],
  );
}

/** A certificate whose contribution lowers the year's tax. */
export async function indirimliVergi(scene: Scene): Promise<void> {
  const { window } = scene.stage;
  const companyId = await ownCompany(scene, { name: 'Teşvikli Yatırım A.Ş.' });
  const periodId = await newPeriod(scene, companyId, 2026);
  // Amounts are in hundredths, so this is 10.000.000,00; the rates are decimal text. The discount
  // rate works on the tax rate: 0,6 × 25 % gives the 15 points used below.
  const { id: certificateId } = await scene.call('tesvik.certificateAdd', {
    companyId,
    certificateNo: '512',
    investmentMinor: 10_000_000_00,
    contributionRate: '0.3',
    discountRate: '0.6',
    applicationDate: '2025-09-01',
    issueDate: '2025-10-01',
  });
  // The contribution on this spending, 900.000, stays under the 0,3 × 10.000.000 = 3.000.000 of
  // the whole investment, so the spending sets the reduction expected on the screen.
  await scene.call('tesvik.spendingAdd', {
    companyId,
    certificateId,
    spentOn: '2025-11-03',
    amountMinor: 3_000_000_00,
    kind: 'makine',
    tags: ['vergi'],
  });
  await select(scene, companyId, periodId);
  const wizard = '[data-indirimli-kv] [aria-label="Hesap adımları"]';
  scene.check('sihirbaz açıldı', await openFresh(window, toolPath('indirimliKv'), wizard));
  const user = new User(window);
  // The sample supplies the profit and the earlier payments. The certificate isn't part of it: it
  // is picked by its number two steps later, so it has to be stored before this point.
  await user.presses('Örnek veriyle doldur');
  await user.presses('İleri');
  await user.presses('İleri');
  await user.presses('Belge ekle');
  await user.chooses('Teşvik belgesi', '512');
  await user.presses('Hesapla');
  // Of 30 % of the 3.000.000 that were spent all is used: 9.000.000 at 15 points less would take 1.350.000.
  await scene.shows('azalan vergi', user.sees('azalan vergi 900.000,00 ₺', 'main'));
  // 24.520.000 × 25 % less 900.000; 3.900.000 were paid before.
  await scene.shows('ödenecek vergi', user.sees('ödenecek kurumlar vergisi 5.230.000,00 ₺', 'main'));
  // 5.230.000 − 3.900.000.
  await scene.shows('kalan', user.sees('Mahsuplar sonrası ödenecek 1.330.000,00 ₺', 'main'));
}

/** The VAT of the sample, and what is left of the 145.000 paid to others after the month's 80.000. */
const VAT: Readonly<Record<KdvWizard, readonly string[]>> = {
  gecici20: ['Hesaplanacak KDV 36.000,00 ₺', 'Devreden (indirilemeyen) KDV 29.000,00 ₺'],
  m13: ['Hesaplanacak KDV 18.000,00 ₺', 'Devreden (indirilemeyen) KDV 65.000,00 ₺'],
  d13: ['Hesaplanacak KDV 30.000,00 ₺', 'Devreden (indirilemeyen) KDV 65.000,00 ₺'],
  hizmet_ihracati: ['Hesaplanacak KDV 0,00 ₺', 'İadesi değerlendirilecek KDV 65.000,00 ₺'],
  ithalat: ['Hesaplanacak KDV 48.000,00 ₺', 'İndirilecek KDV 48.000,00 ₺'],
};

/** Every VAT exemption wizard gives for its sample what the law's rate gives by hand. */
export async function kdvSihirbazlari(scene: Scene): Promise<void> {
  const { window } = scene.stage;
  await select(scene, await ownCompany(scene, { name: 'İstisnalı Satış A.Ş.' }));
  for (const key of KDV_WIZARDS) {
    scene.check(key, await runWizard(window, key));
    const text = await window.run<string>(`document.querySelector('[data-wizard]')?.innerText ?? ''`);
    // Labels and amounts stand in separate elements, so innerText may put line breaks between
    // them. Folding white space to one space lets a label and its amount be compared as one line.
    const shown = text.replace(/\s+/g, ' ');
    // Keeps the expected lines that are missing, so a failure names them. For gecici20 the rest is
    // 145.000 − 80.000 − 36.000 = 29.000.
    scene.check(
      `${key}: tutarlar`,
      VAT[key].filter((line) => !shown.includes(line)),
      [],
    );
  }
}
