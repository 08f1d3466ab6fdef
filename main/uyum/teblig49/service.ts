/*
 * Connects the communiqué 49 checks to the router, the reports, the alerts and the document
 * summaries. Most requests first go through baglamCoz or evaluateCheck, which settle the year and
 * the period end; thresholds, deadlines and calendar rows are then read for those days. Work that
 * has to be awaited, such as reading a PDF or rendering a report, runs in a `prepare` step, and
 * its outcome is handed to the handler as a third argument. Saved checks are judged again on
 * reading, so their summaries need the database as well as the row.
 */
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import {
  teblig49Arsivle,
  teblig49Degerlendir,
  teblig49Esikler,
  teblig49Kaydet,
  teblig49Kayit,
  teblig49Liste,
  teblig49PdfOku,
  teblig49Rapor,
  teblig49Rehber,
  teblig49SonBeyanname,
  teblig49Takvim,
} from '#shared/contracts/uyum/teblig49.ts';
import { STATUS_OF_ROW } from '#shared/parametre/state.ts';
import { onDaysThatHold } from '#shared/parametre/tax-deadline.ts';
import { lawDayOf } from '#shared/parametre/tax-year.ts';
import { onOwnDays } from '#shared/takvim/own-days.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import { TEBLIG49_SURELER, teblig49CezaCoz, teblig49Sureleri } from '#shared/uyum/teblig49/deadlines.ts';
import {
  REHBER_GV_KAPSAM,
  REHBER_KAYNAKLAR,
  REHBER_KV_KAPSAM,
  REHBER_SSS,
  TEBLIG49_ESIK_GUNCELLEME_KURALI,
  TEBLIG49_SORUMLULUK_NOTU,
  yasalSureNotlari,
} from '#shared/uyum/teblig49/guide.ts';
import { ESIK_KODLARI, esikleriCoz, TEBLIG49_PARAMETRE_KODLARI } from '#shared/uyum/teblig49/thresholds.ts';
import { figuresToDto } from '#shared/wire/figure-dto.ts';
import { tasdikEvaluations } from '../../db/schema/index.ts';
import { listLegalParameterVersions } from '../../db/stores/parametre/legal-parameters.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { listTaxCalendar } from '../../db/stores/takvim/tax-calendar.ts';
import { listTasdikEvaluations } from '../../db/stores/uyum/tasdik-evaluations.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';
import { registerBelgeOzeti } from '../../rapor/assessment/document-summary.ts';
import { offerOwnDocument } from '../../rapor/definitions/own-documents.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import { judgeSettled, settledBook } from '../../rapor/definitions/settled-records.ts';
import { chooseOutput, finishOutput, type OutputChoice } from '../../rapor/output/save.ts';
import { defaultLook, envOf } from '../../rapor/pipeline/environment.ts';
import { companyOfFile } from '../../rapor/pipeline/file-subject.ts';
import { renderDocument } from '../../rapor/pipeline/produce.ts';
import { companyIdsInReach, type HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { reportAlertScanner } from './alerts.ts';
import { baglamCoz, esikDurumuDto, evaluateCheck } from './evaluate.ts';
import { lastYear, latestDeclarationUpload, pdfHazirla, pdfOkumaSonucu } from './pdf.ts';
import { arsivle, kaydet, outdatedCheck, requireEvaluation, toKayit, toKayitOzeti } from './records.ts';
import { belge, CERTIFICATION_DUE, TEBLIG49_REPORT } from './report.ts';

export function registerTeblig49Service(router: Router, deps: ServiceDeps): void {
  // Tells the reports how to judge a saved check that they rest on. It belongs together with the
  // settledBook that prepareReport attaches, which names the row to be judged.
  judgeSettled(tasdikEvaluations, ({ db }, row) => outdatedCheck(db, row));
  offerReports(TEBLIG49_REPORT);
  deps.yonetim.alerts.registerScanner(reportAlertScanner);
  registerBelgeOzeti({
    kod: TEBLIG49_REPORT.code,
    konu: 'Tasdik kontrolü',
    rota: '/uyum/tasdik/kayitlar',
    dayanak: ["49 No'lu Tebliğ'in kalemleri ve eşikleri"],
    bekleyen: [
      {
        // Compares with the constant that the report itself writes into its lines. A changed
        // wording there reaches the summary too, whereas a copied text would quietly stop
        // matching.
        bekler: ({ durum }) => durum === CERTIFICATION_DUE,
        oncelik: 'yuksek',
        metin: ({ length }) => `${length} kalem için tasdik zorunlu.`,
      },
    ],
  });
  // Uses the same `belge` as prepareReport, so the document offered here and the exported one have
  // the same content.
  offerOwnDocument('teblig49', teblig49Rapor, (input, ctx) => belge(ctx, input).document);
  router.handle(teblig49Degerlendir, (girdi, ctx) => evaluateCheck(ctx, girdi).result);
  // The file is chosen and read in `prepare`. If that gives no file, the answer is the status
  // 'iptal' and not an error.
  router.handle(
    teblig49PdfOku,
    (input, ctx, file: Awaited<ReturnType<typeof pdfHazirla>>): ResultOf<typeof teblig49PdfOku> =>
      file ? { status: 'ok', okuma: pdfOkumaSonucu(ctx, input, file) } : { status: 'iptal' },
    { prepare: (input, ctx) => pdfHazirla(deps, input, ctx) },
  );
  router.handle(teblig49SonBeyanname, sonBeyanname);
  router.handle(teblig49Esikler, esikler);
  router.handle(teblig49Takvim, takvim);
  router.handle(teblig49Rehber, (_input, ctx) => rehber(ctx));
  router.handle(teblig49Kaydet, kaydet);
  router.handle(teblig49Liste, liste);
  router.handle(teblig49Kayit, ({ id }, ctx) => toKayit(ctx.db, requireEvaluation(ctx, id)));
  router.handle(teblig49Arsivle, arsivle);
  // The report is rendered and its target chosen in `prepare`; finishOutput then completes the
  // choice, which may be null. Only a report of a saved check adds its id, since spreading `false`
  // adds nothing.
  router.handle(
    teblig49Rapor,
    (input, ctx, choice: OutputChoice | null) =>
      finishOutput(ctx, deps, choice, {
        kaynak: input.kaynak,
        ...(input.kaynak === 'kayit' && { kayitId: input.id }),
      }),
    { prepare: (input, ctx) => prepareReport(input, ctx, deps) },
  );
}

function sonBeyanname(input: InputOf<typeof teblig49SonBeyanname>, ctx: HandlerContext) {
  // The result is not used: the call stands here so that the company and period go through the
  // same resolution as in the other handlers before an upload is looked up. The input brings no
  // year, so last year fills the place.
  baglamCoz(ctx, { ...input, yil: lastYear(ctx) });
  const upload = latestDeclarationUpload(ctx.db, input.companyId, input.periodId);
  // Without an upload the answer is `false` with two nulls, not an error.
  return {
    var: upload !== undefined,
    dosyaAdi: upload?.file.originalName ?? null,
    yuklenme: upload?.uploadedAt ?? null,
  };
}

function esikler(input: InputOf<typeof teblig49Esikler>, ctx: HandlerContext) {
  // The year is taken from the resolved context and not from the input, because a chosen period
  // overrides the year that was typed. Thresholds are those in force on the last day of the
  // period.
  const { yil, donemSonu: asOf } = baglamCoz(ctx, input);
  return { yil, asOf, esikler: esikDurumuDto(esikleriCoz(legalParameterSet(ctx.db).set, asOf, yil)) };
}

function takvim(input: InputOf<typeof teblig49Takvim>, ctx: HandlerContext) {
  const { vergiTuru } = input;
  const gv = vergiTuru === 'GV';
  const { yil, yilSonu } = baglamCoz(ctx, input);
  const sureler = teblig49Sureleri(gv, yilSonu);
  const tax = gv ? 'gelir vergisi' : 'kurumlar vergisi';
  // The calendar's days are adjusted first and then, for a chosen company, fitted to its own
  // fiscal years. Without a company there are no such years, and the general calendar stays.
  const calendar = onDaysThatHold(listTaxCalendar(ctx.db));
  const own = input.companyId
    ? onOwnDays(calendar, companyYears(ctx.db, input.companyId, input.periodId))
    : calendar;
  // The penalty is read for the last day of the report, not for the year end as the thresholds
  // are. A calendar row must be due on or after the year end, carry exactly the year as its label,
  // so "2025" but not a label for a part of it, and name the tax. The title is folded before the
  // search, which is why `tax` is written in plain lower case.
  return {
    yil,
    vergiTuru,
    sureler,
    yasalNotlar: yasalSureNotlari(gv),
    ceza: figuresToDto(teblig49CezaCoz(legalParameterSet(ctx.db).set, sureler.tasdikSonGunu)),
    takvimSatirlari: own.filter(
      ({ periodLabel, title, dueDate }) =>
        dueDate >= yilSonu && periodLabel === `${yil}` && normalizeForSearch(title).includes(tax),
    ),
  };
}

function rehber(ctx: HandlerContext): ResultOf<typeof teblig49Rehber> {
  const yil = lastYear(ctx);
  // The thresholds and the penalty together, so the guide lists the versions of both.
  const codes = [...Object.values(ESIK_KODLARI), TEBLIG49_PARAMETRE_KODLARI.ceza];
  const { tasdikAy, tasdikUcAy, muhletGun } = TEBLIG49_SURELER;
  // Each row pairs a label and a unit with the legal limit, whose value, basis and start date come
  // from the same source as the computed deadlines. `as const` keeps the rows as tuples, so they
  // can be taken apart by position below.
  const limits = [
    ['Rapor süresi', tasdikAy, 'ay'],
    ['KVK 5/1-d-4 istisnasında rapor süresi', tasdikUcAy, 'ay'],
    ['Verilmeyen rapor için mühlet', muhletGun, 'gün'],
  ] as const;
  // The sample deadlines are worked out for last year with the function that serves real checks;
  // its first argument is true for income tax and false for corporate tax.
  return {
    kvKapsam: REHBER_KV_KAPSAM,
    gvKapsam: REHBER_GV_KAPSAM,
    parametreSurumleri: listLegalParameterVersions(ctx.db, { codes }).map((row) => ({
      ...row,
      status: STATUS_OF_ROW[row.status],
    })),
    guncellemeKurali: `${TEBLIG49_ESIK_GUNCELLEME_KURALI}.`,
    ornekSureler: {
      yil,
      kv: teblig49Sureleri(false, lawDayOf(yil)),
      gv: teblig49Sureleri(true, lawDayOf(yil)),
    },
    kvNotlari: yasalSureNotlari(false),
    gvNotlari: yasalSureNotlari(true),
    hadler: limits.map(([konu, { value, basis, validFrom }, unit]) => ({
      konu,
      deger: `${value} ${unit}`,
      dayanak: basis,
      yururluk: validFrom,
    })),
    sss: REHBER_SSS,
    kaynaklar: REHBER_KAYNAKLAR,
    sorumlulukNotu: TEBLIG49_SORUMLULUK_NOTU,
  };
}

/**
 * The companies are narrowed to those within the caller's reach, also when no company is chosen.
 * An empty status list sets no filter, so archived checks come along.
 */
const liste = (
  { companyId, periodId, includeArchived }: InputOf<typeof teblig49Liste>,
  { db, scope }: HandlerContext,
) =>
  listTasdikEvaluations(db, {
    companyIds: companyIdsInReach({ db, scope }, companyId),
    periodId: periodId ?? undefined,
    statuses: includeArchived ? [] : ['aktif'],
  }).map((row) => toKayitOzeti(db, row));

/**
 * Has to run before the handler, as rendering is asynchronous. The document is built first,
 * because its code selects the look and its result gives the company and year for the file name.
 */
async function prepareReport(input: InputOf<typeof teblig49Rapor>, ctx: HandlerContext, deps: ServiceDeps) {
  const { document, result } = belge(ctx, input);
  const { rc, templateId } = defaultLook(envOf(ctx, deps), ctx, document.code);
  const rendered = await renderDocument(document, input.format, rc, {
    moduleId: 'uyum',
    templateId,
    fileSubject: { ...companyOfFile(ctx.db, result.baglam.companyId), label: String(result.yil) },
  });
  // A saved check is identified by its id, an unsaved one by its year.
  const params: Record<string, string> =
    input.kaynak === 'kayit' ? { kayit: input.id } : { yil: `${result.yil}` };
  // Only a saved check is a record that can become outdated later, so an unsaved one attaches no
  // book.
  const books = input.kaynak === 'kayit' ? [settledBook(tasdikEvaluations, input.id)] : [];
  return chooseOutput(
    deps,
    { ...rendered, params, companyId: result.baglam.companyId, books },
    input.openAfter,
  );
}
