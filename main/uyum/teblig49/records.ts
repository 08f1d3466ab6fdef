/*
 * Saves certification checks, reads them back, archives them and keeps the findings in line with
 * the check that is valid. A save evaluates the input itself and takes no result from the caller;
 * it stores amounts, thresholds and result as JSON, then rewrites the findings of that return and
 * adds an audit record. Archiving takes the same last two steps after its change of status.
 * Reading leaves the stored result as it was, but runs a fresh evaluation beside it to tell
 * whether the check is outdated.
 */
import type { z } from 'zod';
import { tasdikBulgulari } from '#engine/bulgu/of-certification.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import type { teblig49Arsivle, teblig49Kaydet } from '#shared/contracts/uyum/teblig49.ts';
import {
  esiklerSchema,
  storedAmountsSchema,
  type Teblig49Kayit,
  type Teblig49KayitOzeti,
  teblig49OkumaNotlariSchema,
  teblig49SonucSchema,
} from '#shared/contracts/uyum/teblig49-records.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { type Basis, basisJson, outdatedBy } from '#shared/money/settled.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { formatPeriod } from '#shared/sirket/periods/periods.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatTRY } from '#shared/text/display.ts';
import { ESIK_ADLARI } from '#shared/uyum/teblig49/thresholds.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { parseWireJson } from '#shared/wire/worker-wire.ts';
import type { Access } from '../../analiz/context/records.ts';
import { bulgulariYazCtx } from '../../bulgu/write.ts';
import type { Db } from '../../db/connection.ts';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import { tasdikEvaluations } from '../../db/schema/index.ts';
import type { DeclarationRow } from '../../db/stores/beyanname/declarations.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import { getFiscalPeriod } from '../../db/stores/sirket/periods.ts';
import { displayNameOf } from '../../db/stores/users/users.ts';
import { listTasdikEvaluations, type TasdikEvaluationRow } from '../../db/stores/uyum/tasdik-evaluations.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord, changeStatus, requireActiveCompany } from '../../router/guards.ts';
import { evaluateCheck } from './evaluate.ts';
import { filedReturnOf, isCorrectionSince, isOfReturn, validCheckOf } from './valid-check.ts';

const TABLE = 'tasdik_evaluations';

/**
 * The row has to be loaded before access can be checked, because the company is known only from
 * the row. A check without a company has no company access to test.
 */
export function requireEvaluation(ctx: Access, id: string): TasdikEvaluationRow {
  const row = findById(ctx, tasdikEvaluations, id);
  if (!row) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Kayıtlı tasdik kontrolü'));
  if (row.companyId) ctx.assertCompanyAccess(row.companyId);
  return row;
}

/**
 * Puts the thresholds and the report day into labelled display texts, the form in which
 * `outdatedBy` gets the old and the new state. Without a report day its entry is left out, not set
 * to an empty text.
 */
const basisOf = (
  { tekil, toplam, oto32 }: z.output<typeof esiklerSchema>,
  reportDay: string | null,
): Basis => ({
  [ESIK_ADLARI.tekil]: formatTRY(tekil.value),
  [ESIK_ADLARI.toplam]: formatTRY(toplam.value),
  [ESIK_ADLARI.oto32]: formatTRY(oto32.value),
  ...(reportDay && { 'raporun son günü': formatDate(reportDay) }),
});

/** Of the return in force, by which one that was only saved again for a note is told from another one. */
const basisOfReturn = (filed: DeclarationRow | null): Basis =>
  filed ? { 'beyanname kaydı': filed.id, tutarları: filed.totalsJson } : {};

/** A correction may declare other exemptions, and so ask for a report that the first return didn't need. */
function returnSince(db: Db, check: TasdikEvaluationRow): string | null {
  const { companyId, periodId, taxType, taxYear, source, pdfSha256, createdAt } = check;
  // Only a corporate tax check of a known company is compared with a filed return.
  if (!companyId || taxType !== 'KV') return null;
  const filed = filedReturnOf(db, { companyId, periodId, year: taxYear });
  // An equal hash means that the check was read from the very file of the return in force, so
  // there is nothing to report.
  if (!filed || (pdfSha256 && filed.sha256 === pdfSha256)) return null;
  // Has to come before the times are compared: saving the return again for a note can move its
  // `updatedAt` past the check, while its id and totals stay equal.
  if (check.basisJson === basisJson(basisOfReturn(filed))) return null;
  // One that was read from the records hears of every other return in force, as after a withdrawn correction.
  const isOther = source === 'yuklenen' ? filed.updatedAt > createdAt : isCorrectionSince(filed, createdAt);
  return isOther
    ? `Kayıtlı tasdik kontrolünden sonra ${taxYear} kurumlar vergisi beyannamesi değişti; istisna ve indirimler artık başka olabilir. Geçerli beyannameye göre yeniden değerlendirip kaydedin.`
    : null;
}

/**
 * A saved check keeps its result; whoever reads it learns that its return, its thresholds, the company's fiscal year or
 * its type were corrected since.
 */
export function outdatedCheck(db: Db, check: TasdikEvaluationRow): string | null {
  const { companyId, periodId, taxYear: yil, taxType, inputsJson, reportDueDate, resultJson } = check;
  // Null when the stored thresholds no longer fit the schema; the comparison of thresholds is then
  // skipped.
  const then = stored(esiklerSchema, check.thresholdsJson);
  // Whoever reads the check reaches its company.
  const reader = { db, assertCompanyAccess() {} };
  const tutarlar = stored(storedAmountsSchema, inputsJson) ?? {};
  // The stored amounts are judged once more with the present parameters, fiscal year and company
  // type. The thresholds alone wouldn't do, because the report day also depends on which items
  // need certification.
  const { result, otherReturn } = evaluateCheck(reader, {
    companyId,
    periodId,
    yil,
    vergiTuru: taxType === 'GV' ? 'GV' : 'KV',
    tutarlar,
  });
  const today = basisOf(result.esikler, result.sureler.uygulananSonGun);
  // At most one reason is given: first a changed return, then changed thresholds or a changed
  // report day, last the company's type. The type counts only if the stored result lacks the
  // sentence, so a check that was saved with this warning isn't called outdated for it.
  return (
    returnSince(db, check) ??
    (then &&
      outdatedBy(
        'Kayıtlı tasdik kontrolü',
        basisOf(then, reportDueDate),
        today,
        'Yeniden değerlendirip kaydedin.',
      )) ??
    (otherReturn && !resultJson.includes(otherReturn) ? `Şirketin türü değişti. ${otherReturn}` : null)
  );
}

/**
 * Texts of the row that fall outside the narrower types get a default: a tax other than `GV` reads
 * as `KV`, an unknown source as `elle`, a status other than `arsiv` as `aktif`. Each call
 * evaluates the check again through `outdatedCheck`, so a long list costs one evaluation per row.
 */
export function toKayitOzeti(db: Db, row: TasdikEvaluationRow): Teblig49KayitOzeti {
  // A company or period that can't be found leaves its label null and doesn't stop the reading.
  const company = row.companyId ? getCompany(db, row.companyId) : undefined;
  const period = row.periodId ? getFiscalPeriod(db, row.periodId) : undefined;
  return {
    ...row,
    companyName: company ? companyLabel(company) : null,
    periodLabel: period ? formatPeriod(period) : null,
    yil: row.taxYear,
    vergiTuru: row.taxType === 'GV' ? 'GV' : 'KV',
    kaynak: row.source === 'pdf' || row.source === 'yuklenen' ? row.source : 'elle',
    unvan: row.taxpayerName,
    vkn: row.taxNo,
    beyannameDonemi: row.declarationPeriod,
    pdfDosyaAdi: row.pdfFileName,
    beyannameSonGunu: row.declarationDueDate,
    raporSonGunu: row.reportDueDate,
    dogrulanmali: row.unverified,
    gecici: row.provisional,
    status: row.status === 'arsiv' ? 'arsiv' : 'aktif',
    olusturan: displayNameOf(db, row.createdBy),
    outdated: outdatedCheck(db, row),
  };
}

/**
 * Content that doesn't fit the schema gives null instead of an error, and each caller chooses what
 * to do without it.
 */
const stored = <Value>(schema: z.ZodType<Value>, json: string | null): Value | null =>
  schema.safeParse(parseWireJson(json)).data ?? null;

/**
 * The notice about an outdated check is put before the stored warnings in the returned copy only;
 * the row keeps its own. `sonuc` is null when the stored result can't be read.
 */
export function toKayit(db: Db, row: TasdikEvaluationRow): Teblig49Kayit {
  const summary = toKayitOzeti(db, row);
  const result = stored(teblig49SonucSchema, row.resultJson);
  return {
    ...summary,
    tutarlar: stored(storedAmountsSchema, row.inputsJson) ?? {},
    sonuc: result && {
      ...result,
      uyarilar: [...(summary.outdated ? [summary.outdated] : []), ...result.uyarilar],
    },
    okuma: stored(teblig49OkumaNotlariSchema, row.readingJson),
  };
}

export function kaydet(
  { girdi, kaynak, kimlik, pdf, okumaNotlari, note }: InputOf<typeof teblig49Kaydet>,
  ctx: HandlerContext,
) {
  if (girdi.companyId) requireActiveCompany(ctx, girdi.companyId);
  // Evaluated anew from the input, so the stored result belongs to the stored amounts and to the
  // parameters at the time of saving.
  const { result, amounts } = evaluateCheck(ctx, girdi);
  const {
    sonuc,
    esikler,
    sureler,
    yil,
    vergiTuru,
    asOf,
    baglam: { companyId, periodId },
  } = result;
  // Without a judgement there is nothing to keep; the warning of the thresholds, if there is one,
  // explains why.
  if (!sonuc)
    throw new ZvError(
      'DOGRULAMA',
      esikler.uyari ??
        'Eşik parametreleri Parametreler defterinde bulunmadığı için değerlendirme yapılamadı; kayıt oluşturulmadı.',
    );
  // `amounts` holds just those that count, so input with nothing but zeros or items of the other
  // tax is refused as well.
  if (!Object.keys(amounts).length)
    throw new ZvError('DOGRULAMA', 'Kaydetmek için en az bir kalem tutarı girin.');
  if (kaynak !== 'elle' && !pdf)
    throw new ZvError('DOGRULAMA', 'PDF’ten okunan değerlendirmede dosya adı ve özeti gönderilmelidir.');

  const { tasdikZorunlu, zorunluSayisi } = sonuc;
  // A check that was entered by hand drops PDF details even if they were sent along.
  const file = kaynak === 'elle' ? null : pdf;
  // The return in force at this moment goes into `basisJson`, against which `returnSince` later
  // compares.
  const filed =
    companyId && vergiTuru === 'KV' ? filedReturnOf(ctx.db, { companyId, periodId, year: yil }) : null;
  // The tax number is kept only if it consists of 10 or 11 digits: `1234567890` stays, while `123
  // 456 7890` becomes null. A name or period that is blank after trimming becomes null too.
  const row = saveWithHistory(
    tasdikEvaluations,
    {
      companyId,
      periodId,
      asOf,
      note,
      tasdikZorunlu,
      zorunluSayisi,
      taxYear: yil,
      taxType: vergiTuru,
      source: kaynak,
      taxpayerName: kimlik?.unvan.trim() || null,
      taxNo: kimlik && /^\d{10,11}$/.test(kimlik.vkn) ? kimlik.vkn : null,
      declarationPeriod: kimlik?.donem.trim() || null,
      inputsJson: canonicalJson(amounts),
      thresholdsJson: canonicalJson(esikler),
      resultJson: canonicalJson(result),
      basisJson: basisJson(basisOfReturn(filed)),
      readingJson: okumaNotlari && canonicalJson(okumaNotlari),
      declarationDueDate: sureler.beyannameSonGunu,
      reportDueDate: sureler.uygulananSonGun,
      pdfFileName: file?.dosyaAdi ?? null,
      pdfSha256: file?.sha256 ?? null,
      uploadedFileId: kaynak === 'yuklenen' ? (pdf?.uploadedFileId ?? null) : null,
      unverified: esikler.dogrulanmali,
      provisional: esikler.guncelDegil,
    },
    ctx.repo,
    "49 No'lu Tebliğ değerlendirmesi kaydedildi",
  );
  // Must follow the save, since the checks are read from the database again and the new one has to
  // be among them.
  writeFindingsOfYear(ctx, row);
  const after = {
    yil,
    vergiTuru,
    kaynak,
    tasdikZorunlu,
    zorunluSayisi,
    raporSonGunu: row.reportDueDate,
    geciciEsik: row.provisional,
  };
  auditRecord(ctx, { table: TABLE, id: row.id, companyId, after });
  return toKayit(ctx.db, row);
}

function writeFindingsOfYear(ctx: HandlerContext, saved: TasdikEvaluationRow): void {
  const { companyId, taxType, taxYear } = saved;
  if (!companyId) return;
  // No status is given, unlike in the alert scan, so the periods of archived checks are covered
  // too.
  const checks = listTasdikEvaluations(ctx.db, { companyIds: [companyId] });
  const ofYear = checks.filter((check) => isOfReturn(check, saved));
  const valid = validCheckOf(checks, saved);
  const result = valid && stored(teblig49SonucSchema, valid.resultJson);
  // Each period that a check of this return was saved under is written once, but only the period
  // of the valid check gets findings. With checks under period A and under no period, and the
  // valid one under A, A gets its findings and the other an empty list. Without a valid check all
  // lists are empty. The scope key, such as `KV:2024`, is the same in each round, and `runId` is
  // what the alert scan later uses to find the check.
  for (const periodId of new Set(ofYear.map((check) => check.periodId)))
    bulgulariYazCtx(ctx, {
      companyId,
      periodId,
      runId: valid?.id ?? null,
      restsOn: valid ? [valid.id] : [],
      unjudged: [],
      sourceType: 'tasdik',
      scopeKey: `${taxType}:${taxYear}`,
      areDuties: true,
      items: result && periodId === valid.periodId ? tasdikBulgulari(result) : [],
    });
}

export function arsivle({ id, ...change }: InputOf<typeof teblig49Arsivle>, ctx: HandlerContext) {
  // Keeps the state before the change, from which the audit record takes the old status.
  const current = requireEvaluation(ctx, id);
  const row = changeStatus(ctx, tasdikEvaluations, current, change, ['aktif']);
  // The archived check may have been the valid one, so the findings are worked out again from the
  // checks as they now stand.
  writeFindingsOfYear(ctx, row);
  auditRecord(ctx, {
    table: TABLE,
    id,
    companyId: row.companyId,
    before: { status: current.status },
    after: { status: row.status },
    reason: change.reason,
  });
  return toKayitOzeti(ctx.db, row);
}
