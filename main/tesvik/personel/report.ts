/*
 * Builds the report on one company's research staff for one month and offers it to the report
 * registry. `build` loads the month's people and time, picks the saved wage incentives that still
 * count, and works out the support staff quotas with the head count taken from those incentives.
 * The section builders then turn this into tables, and `nextSteps` turns the same data into a
 * to-do list. One `ParameterReader` runs through the month and the quotas, so its summary is taken
 * after both.
 */
import { setImmediate } from 'node:timers/promises';
import { missingParameterMessage } from '#shared/bordro/calculation.ts';
import { withPauses } from '#shared/data/steps.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { monthOf } from '#shared/dates/months.ts';
import { ParameterReader } from '#shared/parametre/reader.ts';
import { usedParameterText } from '#shared/parametre/used-parameter.ts';
import type { ReportDocument, ReportSection } from '#shared/rapor/document.ts';
import { figureCell } from '#shared/rapor/figure-cell.ts';
import { COMPANY_PARAM, type ReportParams, textParam } from '#shared/rapor/params.ts';
import type { QuotaResult } from '#shared/tesvik/personel/quota.ts';
import {
  ARGE_PATHWAY_LABELS,
  ARGE_REPORT_CODE,
  ARGE_ROLE_LABELS,
  ARGE_RUN_STATUS_LABELS,
  ARGE_STAFF_PATH,
} from '#shared/tesvik/personel/records.ts';
import { wageCoverageOf } from '#shared/tesvik/personel/wage-share.ts';
import { formatDateTR, formatMonth } from '#shared/text/dates.ts';
import { formatNumber } from '#shared/text/display.ts';
import {
  type ArgeRunRow,
  listArgeIncentiveRuns,
  listCountingArgeRuns,
} from '../../db/stores/tesvik/personel/records.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';
import { registerBelgeOzeti } from '../../rapor/assessment/document-summary.ts';
import { nextStepsSection, sonrakiAdimYolu } from '../../rapor/assessment/next-steps.ts';
import type { ReportBuildContext } from '../../rapor/definitions/build-context.ts';
import { offerReports, type ReportDefinition } from '../../rapor/definitions/registry.ts';
import { reportSubject, textTable } from '../../rapor/definitions/report-parts.ts';
import { headcountOf, outdatedRuns, shortageOf } from './incentive.ts';
import { loadStaffMonth, type PersonMonth, quotasOf, type StaffMonth } from './month.ts';
import { missingFacts } from './views.ts';

const TITLE = 'Ar-Ge personeli ve ücret teşviki';
/**
 * The key joins the parameter declared in `staffReport` to the one `monthParam` reads; both have
 * to change together.
 */
const MONTH = 'ay';

/**
 * Without a month in the parameters, the month of the local date of `now` is taken, as the hint of
 * the parameter promises.
 */
const monthParam = (params: ReportParams, now: Date): string =>
  textParam(params, MONTH) ?? monthOf(localDateIso(now));

/**
 * Limits how many codes a step names before the rest is only counted. Of seven people, five are
 * named and the text ends with "ve 2 kişi daha".
 */
const NAMES_SHOWN = 5;
/** "AR-1, AR-2 ve 3 kişi daha" */
function whom(people: readonly PersonMonth[]): string {
  const codes = people.slice(0, NAMES_SHOWN).map(({ person }) => person.personRef);
  const rest = people.length - codes.length;
  return codes.join(', ') + (rest > 0 ? ` ve ${rest} kişi daha` : '');
}

/**
 * The steps run from corrections to saving, since a result rests on the records above it. One
 * person can stand in several steps at once.
 */
function nextSteps(
  { people, period }: StaffMonth,
  quotas: readonly QuotaResult[],
  runs: readonly ArgeRunRow[],
) {
  // With nobody recorded there is nothing to correct or save, so adding staff is the one step
  // returned.
  if (!people.length) return ['Ar-Ge personelini rolü ve diplomasıyla ekleyin.'];
  const month = formatMonth(period);
  // `runs` holds the month's counting results only, so a person whose result was replaced or
  // belongs to another month isn't done by that.
  const done = new Set(runs.map(({ personnelId }) => personnelId));
  // Only issues of severity "engel" make a step here; the warnings in `build` take every severity
  // except "bilgi".
  const blocked = people.filter(({ time }) => time.issues.some(({ severity }) => severity === 'engel'));
  const incomplete = people.filter(({ person, status }) => missingFacts(person, status).length);
  const idle = people.filter(({ records }) => !records.length);
  // A share that is null or zero leaves the person out: there is no covered wage yet for which a
  // result could be saved.
  const open = people.filter(({ person, coverage }) => coverage.lower?.gt(0) && !done.has(person.id));
  // An empty group gives an empty list, so spreading it adds no step.
  const step = (who: readonly PersonMonth[], text: string) => (who.length ? [`${whom(who)}: ${text}`] : []);
  return [
    ...step(blocked, 'gün sınırını aşan süreleri düzeltin.'),
    ...step(incomplete, 'eksik personel ve statü bilgilerini tamamlayın.'),
    ...step(idle, `${month} süre kayıtlarını girin.`),
    ...quotas
      .filter(({ status }) => status === 'asildi')
      .map(
        ({ pathway }) =>
          `${ARGE_PATHWAY_LABELS[pathway]}: kotayı aşan destek personelinden teşvik dışında kalanı belirleyin.`,
      ),
    ...step(open, `${month} ücret teşviki hesabını kaydedin.`),
  ];
}

/**
 * Takes minutes as a decimal and divides before formatting: 90 minutes become 1.5 hours.
 */
const hours = (minutes: { div(by: number): { toNumber(): number } }) =>
  formatNumber(minutes.div(60).toNumber(), 1);

/**
 * Time outside the scope and remote time above the limit share one column: 100 and 25 minutes are
 * shown as 125 minutes in hours. A share that isn't known stays null instead of turning into 0 %.
 */
const peopleSection = ({ people }: StaffMonth): ReportSection => ({
  type: 'table',
  heading: 'Personelin teşvike giren süresi',
  columns: [
    { key: 'person', label: 'Personel', weight: 2 },
    { key: 'role', label: 'Rol', weight: 1.5 },
    { key: 'covered', label: 'Kapsanan (saat)', align: 'right' },
    { key: 'unverified', label: 'Doğrulanamayan (saat)', align: 'right' },
    { key: 'outside', label: 'Kapsam dışı (saat)', align: 'right' },
    { key: 'share', label: 'Kapsanan pay', type: 'yuzde' },
  ],
  rows: people.map(({ person, status, coverage, time, ...month }) => ({
    person: [person.personRef, person.displayName].filter(Boolean).join(' · '),
    role: status ? ARGE_ROLE_LABELS[status.role] : 'Statü kaydı yok',
    covered: hours(coverage.coveredMinutes),
    unverified: hours(coverage.unverifiedMinutes),
    outside: hours(time.outOfScope.plus(time.remoteExcess)),
    // As the wage's incentive takes it.
    share: wageCoverageOf({ person, coverage, ...month }).lower?.toString() ?? null,
  })),
});

/**
 * `build` makes one such section for each quota, so the heading has to name the pathway to tell
 * them apart.
 */
const quotaSection = (quota: QuotaResult): ReportSection => ({
  type: 'keyValue',
  heading: `Destek personeli kotası · ${ARGE_PATHWAY_LABELS[quota.pathway]}`,
  items: [
    { label: 'Ar-Ge ve tasarım personeli', value: quota.argeDesignCount },
    { label: 'Destek personeli', value: quota.supportCount },
    { label: 'Kota oranı', type: 'yuzde', value: figureCell(quota.ratio) },
    { label: 'İzin verilen en çok', value: figureCell(quota.allowed) },
  ],
});

/**
 * The runs carry only the person's id; the code comes from the month's people. A run whose person
 * isn't among them keeps its row and shows a dash.
 */
const runsSection = (runs: readonly ArgeRunRow[], { people }: StaffMonth): ReportSection => {
  const codes = new Map(people.map(({ person }) => [person.id, person.personRef]));
  return {
    type: 'table',
    heading: 'Kaydedilen ücret teşvikleri',
    columns: [
      { key: 'person', label: 'Personel', weight: 1.5 },
      { key: 'gross', label: 'Brüt ücret', type: 'para' },
      { key: 'capped', label: 'Teşvike esas ücret', type: 'para' },
      { key: 'taxBasis', label: 'Terkine esas vergi', type: 'para' },
      { key: 'withholding', label: 'Terkin edilecek vergi', type: 'para' },
      { key: 'premium', label: '05746 prim desteği', type: 'para' },
      { key: 'state', label: 'Sonuç' },
    ],
    rows: runs.map((run) => ({
      person: codes.get(run.personnelId) ?? '—',
      gross: run.grossMinor,
      capped: run.cappedWageMinor,
      taxBasis: run.taxBasisMinor,
      withholding: run.withholdingMinor,
      premium: run.sgkSupportMinor,
      state: ARGE_RUN_STATUS_LABELS[run.resultStatus],
    })),
  };
};

/**
 * The order matters: the runs are filtered before the quotas are worked out from their head count,
 * and the reader is summed up after the month and the quotas have used it.
 */
async function build(params: ReportParams, ctx: ReportBuildContext): Promise<ReportDocument> {
  const { db, now } = ctx;
  const company = reportSubject(TITLE, params, ctx);
  const period = monthParam(params, now);
  const reader = new ParameterReader(legalParameterSet(db).set);
  // Loading runs in steps; awaiting `setImmediate` between them lets the event loop serve other
  // work during a large month.
  const month = await withPauses(loadStaffMonth(db, reader, company.id, period), setImmediate);
  // A result that was saved anew replaces the one before it.
  const counting = new Set(listCountingArgeRuns(db, company.id).map(({ id }) => id));
  // Active runs of this month, cut down to those in `counting`. Without that filter a person with
  // two results for the month would appear twice.
  const runs = listArgeIncentiveRuns(db, {
    companyIds: [company.id],
    statuses: ['aktif'],
    periodKey: period,
  }).filter(({ id }) => counting.has(id));
  const quotas = quotasOf(reader, month, headcountOf(runs));
  const { parameters, missingParameters } = reader.summary();
  // The `Set` keeps a shortage that several people share from being told once per person. Quotas
  // in order add nothing; the others add their notes from the second one on.
  const warnings = [
    ...outdatedRuns(db, company.id, runs),
    ...new Set(month.people.flatMap(({ person }) => shortageOf(month, person) ?? [])),
    ...month.people.flatMap(({ person, time }) =>
      time.issues
        .filter(({ severity }) => severity !== 'bilgi')
        .map(({ message }) => `${person.personRef}: ${message}`),
    ),
    ...quotas.flatMap(({ status, notes }) => (status === 'uygun' ? [] : notes.slice(1))),
    ...missingParameters.map(missingParameterMessage),
  ];
  // The warning section is left out when there are no warnings, so the report then opens with the
  // people's table.
  return {
    code: ARGE_REPORT_CODE,
    title: TITLE,
    scope: [
      { label: 'Şirket', value: company.name },
      { label: 'Ay', value: formatMonth(period) },
      { label: 'Tarih', value: formatDateTR(localDateIso(now)) },
    ],
    sections: [
      ...(warnings.length
        ? [{ type: 'warning', level: 'uyari', title: 'Dikkat edilecekler', messages: warnings } as const]
        : []),
      peopleSection(month),
      ...quotas.map(quotaSection),
      textTable(
        'Uzaktan çalışma oranları',
        { Açıklama: 1 },
        [month.ratios.informatics, month.ratios.other].map(({ note }) => [note]),
      ),
      runsSection(runs, month),
      textTable(
        'Kullanılan yasal parametreler',
        { Parametre: 3, Değer: 0.7, Yürürlük: 1, Dayanak: 3 },
        parameters.map(({ name, code, value, validFrom, basis }) => [
          name ?? code,
          usedParameterText({ code, value }),
          formatDateTR(validFrom),
          basis,
        ]),
      ),
      nextStepsSection(nextSteps(month, quotas, runs)),
    ],
    footnotes: [
      'Gelir vergisi stopajı teşviki ile prim desteği ayrı sonuçlardır; birbirine eklenmez. Beyandan önce güncel mevzuatla karşılaştırın.',
    ],
  };
}

const staffReport: ReportDefinition = {
  code: ARGE_REPORT_CODE,
  moduleId: 'tesvik',
  restsOnRecords: true,
  title: TITLE,
  description:
    'Ar-Ge personelinin bir aydaki kapsanan süresi, destek personeli kotası, uzaktan çalışma oranları ve kaydedilen ücret teşvikleri.',
  permission: 'read',
  params: [
    COMPANY_PARAM,
    { key: MONTH, label: 'Ay', type: 'ay', hint: 'Boş bırakılırsa içinde bulunulan ay alınır.' },
  ],
  build,
};

/**
 * The report and its document summary are registered under the same code, and the summary's path
 * is worked out from the finished document.
 */
export function registerStaffReport(): void {
  offerReports(staffReport);
  registerBelgeOzeti({
    kod: ARGE_REPORT_CODE,
    konu: TITLE,
    rota: ARGE_STAFF_PATH,
    dayanak: ['Personelin süre ve statü kayıtları', '5746 ve 4691 sayılı Kanunlar'],
    yol: ({ document }) => sonrakiAdimYolu(document, ARGE_STAFF_PATH),
  });
}
