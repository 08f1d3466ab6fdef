/*
 * Connects the payroll routes to the functions that answer them. The calculation routes load the
 * legal values from the database on every request and send back only the `result` of what was
 * computed. The staff list route takes a longer path: `prepare` lets the user pick a file and
 * reads it, `staffOf` turns the sheets into rows or refuses them, and with a company chosen the
 * rows are then completed from saved data and gather warnings. Those steps match rows by position,
 * so their order must hold throughout.
 */
import { periodDate } from '#shared/bordro/calculation.ts';
import { buildHistoricParameters, buildParameterStatus } from '#shared/bordro/parameter-views.ts';
import { calculateBulkPayroll } from '#shared/bordro/ucret/bulk.ts';
import { leftOverNote } from '#shared/bordro/ucret/left-over.ts';
import { plainHeader } from '#shared/bordro/ucret/liste/columns/headings.ts';
import { netColumns } from '#shared/bordro/ucret/liste/columns/net-pay.ts';
import type { PaidBeforeOf } from '#shared/bordro/ucret/liste/person/paid-before.ts';
import { readStaffList } from '#shared/bordro/ucret/staff-list.ts';
import {
  bordroArsivle,
  bordroBrutNet,
  bordroGecmisParametreler,
  bordroIscilik,
  bordroKaydet,
  bordroKayit,
  bordroKidemIhbar,
  bordroListe,
  bordroNetBrut,
  bordroParametreDurumu,
  bordroTesvik,
  bordroToplu,
  bordroTopluDosyaOku,
  bordroYillik,
} from '#shared/contracts/bordro/hesap.ts';
import { MOST_STAFF_ROWS, type StaffRow } from '#shared/contracts/bordro/inputs.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { PAYROLL_CODES } from '#shared/parametre/payroll-codes.ts';
import { ParameterReader } from '#shared/parametre/reader.ts';
import { formatInteger } from '#shared/text/display.ts';
import { figuresToDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../db/connection.ts';
import { LIST_FILTERS, type ReadList, readListFile } from '../../files/lists/read-list.ts';
import type { Router } from '../../router/router.ts';
import { ParseWorkerClient } from '../../runtime/threads/parse-worker-client.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { otherCompanyWarning } from '../../sirket/companies/other-company.ts';
import { loadLedger } from '../ledger.ts';
import { paidByClosedCompany } from './closed-sisters.ts';
import {
  bulkRowOf,
  computeBulk,
  computeGrossToNet,
  computeIncentives,
  computeLaborClaims,
  computeNetToGross,
  computeSeverance,
  computeYearly,
} from './compute.ts';
import { knownStaff, withKeptTraits, withKnownNames } from './kept-traits.ts';
import { leftToStaff, withBasesLeft } from './month-end.ts';
import { paidAtOtherWorkplace } from './other-workplace.ts';
import { offerPayrollReports } from './report.ts';
import {
  archiveCalculation,
  listCalculations,
  requireCalculation,
  saveCalculation,
  toCalculation,
} from './saved.ts';

const STAFF_LIST_RULES = { maxBytes: 10 * 1024 * 1024, csvSheetName: 'Personel' };

/**
 * One worker client is made per registration and captured by `prepare`, so successive list reads
 * share it.
 */
export function registerBordroService(router: Router, deps: ServiceDeps): void {
  const worker = new ParseWorkerClient(deps.logger);
  router.handle(bordroBrutNet, (input, { db }) => computeGrossToNet(loadLedger(db), input).result);
  router.handle(bordroNetBrut, (input, { db }) => computeNetToGross(loadLedger(db), input).result);
  router.handle(bordroYillik, (input, { db }) => computeYearly(loadLedger(db), input).result);
  router.handle(bordroToplu, (input, { db }) => computeBulk(loadLedger(db), input).result);
  router.handle(bordroKidemIhbar, (input, { db }) => computeSeverance(loadLedger(db), input).result);
  router.handle(bordroTesvik, (input, { db }) => computeIncentives(loadLedger(db), input).result);
  router.handle(bordroIscilik, (input, { db }) => computeLaborClaims(loadLedger(db), input).result);
  router.handle(bordroKaydet, saveCalculation);
  router.handle(bordroListe, listCalculations);
  router.handle(bordroKayit, ({ id }, ctx) => toCalculation(ctx, requireCalculation(ctx, id)));
  router.handle(bordroArsivle, archiveCalculation);
  router.handle(
    bordroTopluDosyaOku,
    ({ period, companyId }, ctx, list: ReadList | null) => {
      // Access is checked before anything of the company is read; the lines below use its id
      // directly against the database.
      if (companyId) ctx.assertCompanyAccess(companyId);
      const known = companyId ? knownStaff(ctx.db, companyId, period) : null;
      // `known?.of` hands the reader what was paid before. Without a company it is undefined and
      // the list is read on its own.
      const read = staffOf(ctx.db, list, period, companyId, known?.of);
      if (read.status !== 'ok') return read;
      // The four fields taken out here serve only the steps below and stay out of the reply.
      // Without a company there is nothing saved to add, so the rest goes back as read.
      const { untold, openDegrees, reckonsBases, titles, ...staff } = read;
      if (!companyId || !known) return staff;
      // The next step tells a changed row by identity: a row that is no longer the same object as
      // `staff.rows[at]` counts as completed from saved traits. Copying untouched rows in between
      // would empty their bases too.
      const kept = withKeptTraits(staff.rows, known, untold, openDegrees);
      // What a pensioner adds to his base in the month was reckoned as everybody's: the saved one is his.
      const open = kept.rows.map((row, at) =>
        reckonsBases && row !== staff.rows[at] ? { ...row, cumulativeBaseMinor: null } : row,
      );
      const { rows: based, notes } = withBasesLeft(ctx.db, companyId, period, withKnownNames(open, known));
      // A base emptied above and not filled by `withBasesLeft` falls back to the one in
      // `kept.rows` at the same index. With 500000 there, a null becomes 500000 again, while a
      // found 0 stays 0 because `??` replaces only null and undefined.
      const rows = based.map((row, at) => ({
        ...row,
        cumulativeBaseMinor: row.cumulativeBaseMinor ?? kept.rows[at]?.cumulativeBaseMinor ?? null,
      }));
      // Needs the finished rows: before the fallback above, some bases may still be null.
      const left = leftToStaff(ctx.db, companyId, period, rows);
      const otherCompany = otherCompanyWarning(ctx, companyId, titles);
      const warnings = [
        ...(otherCompany ? [otherCompany] : []),
        ...staff.warnings,
        ...kept.notes,
        ...notes,
        ...paidByClosedCompany(ctx, period, rows),
        ...paidAtOtherWorkplace(ctx.db, companyId, period, rows),
        ...leftOverNote(period, left),
      ];
      // `rows` and `warnings` come after the spread so that they replace the ones read from the
      // file.
      return { ...staff, rows, warnings };
    },
    {
      // A closed file dialog gives null, which `staffOf` answers with the status `iptal` instead
      // of an error.
      async prepare() {
        const path = await deps.pickFile({ title: 'Personel listesini seçin', filters: LIST_FILTERS });
        return path ? readListFile(path, worker, STAFF_LIST_RULES) : null;
      },
    },
  );
  router.handle(bordroParametreDurumu, (_input, { db, nowDate }) =>
    buildParameterStatus(loadLedger(db).set, localDateIso(nowDate)),
  );
  router.handle(bordroGecmisParametreler, ({ year }, { db }) =>
    figuresToDto(buildHistoricParameters(loadLedger(db).set, year)),
  );
  offerPayrollReports();
}

/**
 * Ends in one of three ways: `iptal` without a list, a `DOGRULAMA` error when the list can't be
 * used, or `ok` with the rows. The caller passes any status but `ok` straight on.
 */
function staffOf(
  db: Db,
  list: ReadList | null,
  period: string,
  companyId: string | null,
  paidBefore?: PaidBeforeOf,
) {
  if (!list) return { status: 'iptal' } as const;
  const { set } = loadLedger(db);
  const reader = new ParameterReader(set);
  // A code with no value on the period's date is dropped, so `discounts` can be shorter than the
  // code list and a position in it doesn't identify a code.
  const discounts = PAYROLL_CODES.disability.flatMap(
    (code) => reader.decimal(code, periodDate(period)) ?? [],
  );
  // More are refused below.
  const payrollsOf = (rows: readonly StaffRow[]) =>
    rows.length > MOST_STAFF_ROWS
      ? []
      : calculateBulkPayroll(set, period, rows.map(bulkRowOf)).rows.map(({ result }) => result);
  // Payrolls are handed over as a function because the rows exist only once the reader has parsed
  // them. For an oversized list it returns an empty array, sparing the calculation before the
  // refusal.
  const staff = readStaffList(
    list.sheets,
    period,
    discounts.map(decimalToMinor),
    payrollsOf,
    companyId ? requireCompany(db, companyId).companyType : null,
    paidBefore,
  );
  // No result means no usable gross wage column. One row with a net pay heading, in any sheet, is
  // enough to choose the first message.
  if (!staff)
    throw new ZvError(
      'DOGRULAMA',
      // Under another heading net wages would be taxed again.
      list.sheets.some(({ rows }) => rows.some((row) => netColumns(row.map(plainHeader)).length))
        ? 'Dosyada yalnız net ücret var; toplu bordro brüt ücretle hesaplanır. Netlerin brütünü Brüt-Net Hesaplama ekranında bulup “Brüt ücret” sütununa yazın.'
        : 'Dosyada “Brüt ücret” başlıklı bir sütun bulunamadı. Başlık satırına “Ad soyad” ve “Brüt ücret” yazıp yeniden deneyin.',
    );
  // The first warning, if there is one, tells the user why no row was readable; `trim` removes the
  // space left when there is none.
  if (!staff.rows.length)
    throw new ZvError(
      'DOGRULAMA',
      `Dosyada okunabilen personel satırı yok. ${staff.warnings[0] ?? ''}`.trim(),
    );
  // A list of exactly `MOST_STAFF_ROWS` rows still passes.
  if (staff.rows.length > MOST_STAFF_ROWS)
    throw new ZvError(
      'DOGRULAMA',
      `Dosyada ${formatInteger(staff.rows.length)} personel var; listeyi en çok ${MOST_STAFF_ROWS} satırlık parçalara bölün.`,
    );
  return { status: 'ok', fileName: list.fileName, ...staff } as const;
}
