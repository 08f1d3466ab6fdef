/*
 * Plays the analysis reports as a user makes them and looks for worked-out figures in their text.
 * Every scenario starts from a sample company with the same known amounts, so the expected numbers
 * can stand in the code. The screen scenarios select that company, open a route and check what is
 * shown, or generate a report with and without comments and search its page text. The obligations
 * report goes another way: it is saved to disk in each format and its bytes are read back. Windows
 * are closed before the next route or window is opened, so a later step does not meet one left
 * over.
 */
import { readFileSync } from 'node:fs';
import { localDateIso } from '#shared/dates/iso-date.ts';
import {
  FINANCIAL_STATEMENTS_REPORT_CODE,
  KAPANIS_KONTROL_REPORT_CODE,
  ORANLAR_REPORT_CODE,
} from '#shared/rapor/codes.ts';
import { REPORT_FORMATS, type ReportFormat } from '#shared/rapor/formats.ts';
import { MERKEZ_REPORT_CODE } from '#shared/takvim/merkez/vocabulary.ts';
import { formatDate } from '#shared/text/dates.ts';
import { checkBox } from '../actions/boxes.ts';
import { closeDialog } from '../actions/dialogs.ts';
import { clickSelector, waitForSelector } from '../actions/fields.ts';
import { openRatio, RATIO_WINDOW } from '../actions/ratio-window.ts';
import {
  generate,
  openReportWindow,
  REPORT_WINDOW,
  savedFile,
  saveReport,
  textOfPage,
} from '../actions/report-window.ts';
import { checkScreens } from '../actions/screens.ts';
import { inEachView, type ViewName } from '../actions/views.ts';
import { settle } from '../probes.ts';
import { select } from '../scene/company.ts';
import { sampleCompany } from '../scene/sample-company.ts';
import type { Scene } from '../scene/scene.ts';
import { User } from '../user.ts';

/**
 * The sentence a report carries when it was made without comments. The checks negate its presence:
 * a text that lacks it counts as withComments true.
 */
const NO_COMMENTS = 'Program yorumları dahil edilmedi';
const HEALTH = '/analiz/saglik-skoru';
/**
 * Goes both into waitForSelector and into a script between single quotes, so the selector itself
 * may hold double quotes but no single ones.
 */
const COMPONENT = '[data-bilesen="LIKIDITE"]';

/** A ratio's window and the report's stand over the health score in every view; the report tells the same ratio. */
export async function raporPenceresi(scene: Scene): Promise<void> {
  const { window } = scene.stage;
  await chosenSample(scene, 'Rapor Penceresi A.Ş.');
  const user = new User(window);
  await user.opens(HEALTH);
  await inEachView(window, (view) => viewPass(scene, user, view));

  // The view passes each end with their windows closed; the screen is opened once more because the
  // two files below are generated a single time, outside the loop over views.
  await user.opens(HEALTH);
  scene.check('rapor penceresi açıldı', await openReportWindow(scene));
  // When no page comes back the text becomes an empty string, so the searches below fail as checks
  // instead of throwing.
  const full = textOfPage((await generate(scene, true, { untilTold: true })) ?? '');
  const plain = textOfPage((await generate(scene, false, { untilTold: true })) ?? '');
  await closeDialog(window);
  // 18.420.000 of current assets less 12.970.000 of short-term debts.
  for (const [name, text] of Object.entries({ yorumlu: full, yorumsuz: plain }))
    scene.check(`${name}: işletme sermayesi`, text.includes('Net İşletme Sermayesi 5.450.000,00 ₺'));
  // 18.420.000 / 12.970.000 = 1,4202, told as 1,42 and so below the 1,50 of the advice. The
  // sentence must be in the full report and missing from the plain one, which shows that the
  // choice works in both directions.
  const advice = 'Cari Oran: 1,42 kat olan değeri en az 1,50 kat düzeyine çıkarın';
  scene.check('yorumlar', [full.includes(advice), plain.includes(advice)], [true, false]);
}

/**
 * The selection has to come before a route is opened, because the routes used here name no company
 * or period of their own.
 */
async function chosenSample(scene: Scene, name: string): Promise<void> {
  const { companyId, periodId } = await sampleCompany(scene, { name });
  await select(scene, companyId, periodId);
}

/**
 * Runs once per view on the same page. It goes from the component to the ratio's window and then
 * to the report window, and closes each so that the next step and the next view begin on the bare
 * screen.
 */
async function viewPass(scene: Scene, user: User, view: ViewName): Promise<void> {
  const { window } = scene.stage;
  await checkScreens(scene, view, [HEALTH], `smoke-rapor-al-${view}-`);
  await waitForSelector(window, COMPONENT);
  // The component may already be expanded, and clicking it then could fold away the ratio that is
  // waited for next. The click is made only when ariaExpanded is not 'true'.
  if (!(await window.run(`document.querySelector('${COMPONENT}').ariaExpanded === 'true'`)))
    await clickSelector(window, COMPONENT);
  await waitForSelector(window, '[data-oran-kodu="CARI_ORAN"]');
  scene.check(`oran bilgisi açıldı (${view})`, await openRatio(window, 'CARI_ORAN'));
  await checkBox(scene, `oran-bilgi-${view}`, RATIO_WINDOW);
  await scene.shows(`cari oran (${view})`, user.sees('1,42', RATIO_WINDOW));
  // The ratio's window is closed first, so that the box measured below is the report window
  // standing alone over the screen.
  await closeDialog(window);
  await openReportWindow(scene);
  await checkBox(scene, `rapor-al-${view}`, REPORT_WINDOW);
  await closeDialog(window);
}

/**
 * The first characters of a file of each format. Both Office formats are ZIP containers and
 * therefore begin with the same PK. The Record type demands an entry for every ReportFormat, so a
 * new format does not compile until it is added here.
 */
const MAGIC: Readonly<Record<ReportFormat, string>> = {
  html: '<!doctype html>',
  pdf: '%PDF-',
  xlsx: 'PK',
  docx: 'PK',
};

/** The obligations centre's report in every format; it knows of the trial balance that was loaded. */
export async function yukumlulukRaporu(scene: Scene): Promise<void> {
  const { companyId } = await sampleCompany(scene, { name: 'Yükümlü Ticaret A.Ş.' });
  // Saves one report for the company and gives back where the file lies. The company goes along as
  // a parameter, which is why this scenario selects none.
  const reportOf = async (format: ReportFormat) => {
    const input = { code: MERKEZ_REPORT_CODE, format, params: { sirket: companyId } };
    const { fileName } = await saveReport(scene, input, 'Yükümlülük merkezi raporu kaydedilmedi.');
    return savedFile(scene, fileName);
  };
  for (const format of REPORT_FORMATS) {
    const content = readFileSync(await reportOf(format));
    const magic = MAGIC[format];
    // latin1 turns one byte into one character, so the number of characters in the mark is also
    // the number of bytes to cut: five for '%PDF-'.
    scene.check(format, content.subarray(0, magic.length).toString('latin1'), magic);
    // Only HTML can be searched as plain text; for the other formats the opening bytes are the
    // whole check.
    if (format !== 'html') continue;
    // The trial balance was loaded during this run, so the row ends with today's local date,
    // written the way the report writes it.
    const row = `Mizanın yüklenmesi ve analizi Mali müşavir (SMMM) Uygulanır Kayıt var ${formatDate(localDateIso(new Date()))}`;
    scene.check('mizanın satırı', textOfPage(content.toString()).includes(row));
  }
}

/** The reports of several screens, each from its own window. */
export async function ekranRaporlari(scene: Scene): Promise<void> {
  const { window } = scene.stage;
  await chosenSample(scene, 'Ekran Raporları A.Ş.');
  const user = new User(window);
  // Each entry holds a route, the code of the report expected from it and a figure that must be in
  // the text. The constant assertion keeps the tuples exact, so the three parts can be taken apart
  // with their own types.
  for (const [route, reportCode, figure] of [
    // 18.420.000 of current assets against 12.970.000 of short-term debts.
    ['/analiz/oranlar', ORANLAR_REPORT_CODE, '1,42 kat'],
    ['/analiz/mali-tablolar', FINANCIAL_STATEMENTS_REPORT_CODE, '37.070.000,00'],
    // 7.900.000 of tangible and 120.000 of intangible assets.
    ['/analiz/kapanis-kontrol', KAPANIS_KONTROL_REPORT_CODE, 'Birikmiş amortisman 8.020.000,00 ₺'],
  ] as const) {
    await user.opens(route);
    await settle(window);
    scene.check(`${route}: pencere`, await openReportWindow(scene));
    // Both files come from the same open window. The figure has to stand in both, while the notice
    // about missing comments may stand only in the second.
    for (const withComments of [true, false]) {
      const text = textOfPage((await generate(scene, withComments, { reportCode })) ?? '');
      scene.check(
        `${route}: ${withComments ? 'yorumlu' : 'yorumsuz'}`,
        { figure: text.includes(figure), withComments: !text.includes(NO_COMMENTS) },
        { figure: true, withComments },
      );
    }
    await closeDialog(window);
  }
}

/** The general summary keeps the user's choice of comments from one file to the next. */
export async function ozetRaporu(scene: Scene): Promise<void> {
  const { window } = scene.stage;
  await chosenSample(scene, 'Özet Raporu A.Ş.');
  await new User(window).opens('/analiz/genel-ozet');
  await settle(window);
  scene.check('rapor penceresi açıldı', await openReportWindow(scene));
  // The same choice twice and then the other one: the second file is made with nothing changed
  // since the first, the third after a change. A choice lost or stuck between files would show in
  // the notice.
  for (const withComments of [false, false, true]) {
    const text = textOfPage((await generate(scene, withComments)) ?? '');
    // Debts of 20.670.000 above the own funds of 16.400.000.
    const excess = text.includes('Aşan kısım 4.270.000,00 ₺');
    scene.check(
      `${withComments ? 'yorumlu' : 'yorumsuz'} özet`,
      { excess, withComments: !text.includes(NO_COMMENTS) },
      { excess: true, withComments },
    );
  }
  await closeDialog(window);
}

const ANALYSIS_SCREENS = ['/analiz/genel-ozet', '/analiz/trend-ve-kpi', '/analiz/sektor-kiyas'];

/** The screens of an analysis, with figures, in every view. */
export async function analizEkranlari(scene: Scene): Promise<void> {
  const { window } = scene.stage;
  await chosenSample(scene, 'Analiz Ekranları A.Ş.');
  const user = new User(window);
  await inEachView(window, async (view) => {
    await checkScreens(scene, view, ANALYSIS_SCREENS, `smoke-wp64-${view}-`);
    // The total of assets equals debts of 20.670.000 plus own funds of 16.400.000, that is
    // 37.070.000.
    await user.opens('/analiz/mali-tablolar');
    await scene.shows(
      `aktif toplamı (${view})`,
      user.reads({ 'Aktif (Varlıklar) Toplamı': ['37.070.000,00'] }),
    );
  });
}
