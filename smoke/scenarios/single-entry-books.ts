/*
 * Makes two companies that keep single-entry books, enters a few records for each and visits the
 * screens meant for them. The cases are plain data: a route, what must be found there and a name
 * for the picture. The company is selected before its cases are looked at, because the routes name
 * none, and each case is then checked and pictured in every view.
 */
import { join } from 'node:path';
import type { BookEntryInput } from '#shared/contracts/analiz/defter.ts';
import type { BookType } from '#shared/sirket/companies/book-types.ts';
import type { CompanyType } from '#shared/sirket/companies/company-types.ts';
import { inEachView } from '../actions/views.ts';
import { capturePng, probeScreen } from '../probes.ts';
import { newPeriod, ownCompany, select } from '../scene/company.ts';
import type { Scene } from '../scene/scene.ts';
import { User } from '../user.ts';

interface Case {
  route: string;
  /** Both must be on the screen. */
  text: string;
  /**
   * Finds the element that proves the right screen came up, even when the text alone could stand
   * elsewhere.
   */
  selector: string;
  /**
   * Part of the check's name and of the picture's file name, so it has to differ between cases or
   * one picture would overwrite another.
   */
  file: string;
}

/**
 * The trader sold for 250.000 and spent 80.000, which leaves the 170.000 of the first case. The
 * last case opens the balance sheet, where this kind of bookkeeping gets a notice.
 */
const OF_TRADER: readonly Case[] = [
  {
    route: '/analiz/isletme-ozeti',
    text: '170.000',
    selector: '[data-defter-ozeti="isletme"]',
    file: 'isletme',
  },
  {
    route: '/analiz/isletme-ozeti?sekme=kayitlar',
    text: 'Hızlı kayıt',
    selector: 'table',
    file: 'isletme-kayitlar',
  },
  {
    route: '/analiz/isletme-ozeti?sekme=ozet-girisi',
    text: 'Envanter listesi',
    selector: 'input',
    file: 'isletme-donem-ozeti',
  },
  {
    route: '/analiz/isletme-ozeti?sekme=iceaktar',
    text: 'Dosya seç',
    selector: '[aria-label="Sihirbaz adımları"]',
    file: 'isletme-iceaktar',
  },
  {
    route: '/analiz/bilanco',
    text: 'Bu mükellef işletme hesabı esasına göre defter tutar',
    selector: '[data-defter-uyarisi]',
    file: 'bilanco-uyarisi',
  },
];
/**
 * 900.000 of income less 200.000 of expenses gives 700.000.
 */
const OF_CONSULTANT: readonly Case[] = [
  {
    route: '/analiz/serbest-meslek-ozeti',
    text: '700.000',
    selector: '[data-defter-ozeti="serbest_meslek"]',
    file: 'serbest-meslek',
  },
];

/**
 * Carries neither VAT nor withholding and counts as collected, so the expected results are simple
 * differences of the amounts, given in hundredths. For kinds other than an expense the spread of
 * false adds nothing, and the category is left out.
 */
const entry = (kind: BookEntryInput['kind'], documentNo: string, amountMinor: number): BookEntryInput => ({
  entryDate: '2025-03-10',
  documentNo,
  documentType: 'e_fatura',
  kind,
  amountMinor,
  description: documentNo,
  vatRate: '0',
  vatMinor: 0,
  withholdingMinor: 0,
  collected: true,
  ...(kind === 'gider' && { expenseCategory: 'kira' }),
});

/**
 * The period must be there before the records, which need its id; its year 2025 is also the year
 * of their date.
 */
async function bookKeeper(
  scene: Scene,
  fields: { code: string; name: string; companyType: CompanyType; bookType: BookType },
  rows: BookEntryInput[],
): Promise<string> {
  const companyId = await ownCompany(scene, fields);
  const periodId = await newPeriod(scene, companyId, 2025);
  await scene.call('defter.kayitEkle', { companyId, periodId, rows });
  return companyId;
}

/** Shows a screen in both themes and in the smallest window. */
async function look(scene: Scene, { route, text, selector, file }: Case): Promise<void> {
  const { window, dataDir } = scene.stage;
  // The route is opened once; the views then change around the same page.
  await new User(window).opens(route);
  await inEachView(window, async (view) => {
    const { overflowX, badText } = await probeScreen(window);
    // The selector contains double quotes of its own; JSON.stringify escapes them and so makes a
    // valid string in the script.
    const found = await window.run<boolean>(`document.querySelector(${JSON.stringify(selector)}) !== null`);
    // Takes only the text of the content area, so a word in the menu cannot satisfy the check. If
    // the area is missing, the text is empty and the check fails.
    const shown = await window.run<string>(`document.getElementById('icerik')?.innerText ?? ''`);
    scene.check(
      `${file} (${view})`,
      { found, expectText: shown.includes(text), overflowX, badText },
      { found: true, expectText: true, overflowX: false, badText: [] },
    );
    await capturePng(window, join(dataDir, `smoke-defter-${file}-${view}.png`));
  });
}

/** The screens of companies that keep single-entry books. */
export async function smokeDefter(scene: Scene): Promise<void> {
  const trader = await bookKeeper(
    scene,
    { code: 'DEFTER-I', name: 'Köşe Bakkalı', companyType: 'SAHIS', bookType: 'isletme' },
    [entry('emtia_satis', 'S-1', 250_000_00), entry('gider', 'G-1', 80_000_00)],
  );
  const consultant = await bookKeeper(
    scene,
    { code: 'DEFTER-S', name: 'Ayşe Danışman', companyType: 'SERBEST_MESLEK', bookType: 'serbest_meslek' },
    [entry('gelir', 'M-1', 900_000_00), entry('gider', 'G-2', 200_000_00)],
  );
  // Both companies exist by now, so the selection decides whose books the screens show: the
  // trader's cases first, then the consultant's.
  await select(scene, trader);
  for (const one of OF_TRADER) await look(scene, one);
  await select(scene, consultant);
  for (const one of OF_CONSULTANT) await look(scene, one);
}
