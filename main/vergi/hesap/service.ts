/*
 * Registers the handlers that calculate, suggest inputs for, save, list, open, archive and print
 * tax calculations, and the hooks through which reports and the ledger analysis reach saved ones.
 * A request first goes through its prepare step, which does the lengthy reading in pieces; the
 * synchronous handler then takes over what was prepared. Calculating and saving share one
 * function, so a saved result carries the same warnings and journal entries as one on screen.
 * Saving also stores what was taken from the records, against which a later reading judges whether
 * the result is outdated.
 */
import { setImmediate } from 'node:timers/promises';
import type { InputOf } from '#shared/contracts/define.ts';
import {
  type VergiOnerileri,
  vergiAracContracts,
  vergiHesapDurum,
  vergiHesapGetir,
  vergiHesapKaydet,
  vergiHesapListe,
  vergiHesapOneriler,
  vergiHesapParametreDurumu,
  vergiHesapPdf,
} from '#shared/contracts/vergi/vergi-hesap.ts';
import { withPauses } from '#shared/data/steps.ts';
import { basisJson } from '#shared/money/settled.ts';
import { isBalanceSheetBook } from '#shared/sirket/companies/book-types.ts';
import { financeByActivity, KURUM_TURU_ADLARI } from '#shared/vergi/corporation-kinds.ts';
import { toSonucDto } from '#shared/vergi/hesap/transfer.ts';
import { vergiYevmiyesi } from '#shared/vergi/kayitlar/dispatch.ts';
import { iadeSuresiUyarisi } from '#shared/vergi/kdv/refund-term.ts';
import { istekOf, periodLabelOf, type VergiHesapIstegi } from '#shared/vergi/requests.ts';
import { VERGI_ARACLARI } from '#shared/vergi/tools.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { carriedVat } from '../../analiz/defter/carried-vat.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { taxCalculations } from '../../db/schema/index.ts';
import { bookTypeOfPeriod } from '../../db/stores/analiz/book-types.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { pageOfTaxCalculations, type TaxCalculationRow } from '../../db/stores/vergi/tax-calculations.ts';
import { registerBelgeOzeti } from '../../rapor/assessment/document-summary.ts';
import { offerOwnDocument } from '../../rapor/definitions/own-documents.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import { judgeSettled } from '../../rapor/definitions/settled-records.ts';
import { finishOutput, type OutputChoice } from '../../rapor/output/save.ts';
import { companyIdsInReach, type HandlerContext, todayOf } from '../../router/context.ts';
import { auditRecord, changeStatus, requireActiveCompany } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { beforeTool, runTool, type ToolScope } from '../araclar/adapters.ts';
import { parametreDurumu } from '../girdiler/parameters.ts';
import { oncekiKdvDevri } from '../girdiler/saved.ts';
import { suggestInputs } from '../girdiler/suggestions.ts';
import { sirketVarsayimi } from './company-assumption.ts';
import { kayitliBelge, preparePdf, tanim } from './documents.ts';
import { companyNamesOf, requireTaxCalculation, toTaxCalculationDto } from './records.ts';
import { indirimliKvTanimi } from './reduced-tax-summary.ts';
import { registerSonucOzeti } from './result-summary.ts';
import { NOTHING_TAKEN, savedResult, type Taken, takenAmounts } from './settled.ts';

/**
 * Both audit records, of a save and of a status change, use this name, so a calculation's trail
 * stays under one table.
 */
const TABLE = 'tax_calculations';

export function registerVergiService(router: Router, deps: ServiceDeps): void {
  // A row whose stored result can't be read yields null here, just like one that still fits its
  // records.
  judgeSettled(taxCalculations, (ctx, row) => savedResult(ctx, row)?.outdated ?? null);
  offerReports(...VERGI_ARACLARI.map(tanim));
  // The tool left out here gets its summary from a definition of its own in the next statement;
  // without the condition it would be registered twice.
  for (const arac of VERGI_ARACLARI) if (arac !== 'indirimliKv') registerSonucOzeti(arac);
  registerBelgeOzeti(indirimliKvTanimi);
  carriedVat.provide({
    into(db, companyId, month) {
      const before = oncekiKdvDevri(db, companyId, month);
      // With nothing recorded for the month before, the empty answer passes through as it is, so
      // no carry-over of 0 is made up.
      return before && { amount: before.devreden, source: before.source, flaw: before.kusur };
    },
  });
  offerOwnDocument('vergiHesap', vergiHesapPdf, ({ id }, ctx) => kayitliBelge(ctx, id));

  // Each tool has its own contract but shares one path: girdi is paired with the tool's name by
  // istekOf, and the remaining fields are the scope. Prepare and handler build the same request,
  // so what is prepared belongs to what is calculated.
  for (const arac of VERGI_ARACLARI)
    router.handle(
      vergiAracContracts[arac],
      ({ girdi, ...scope }, ctx) => hesapla(ctx, scope, istekOf(arac, girdi)),
      { prepare: ({ companyId, girdi }, ctx) => prepareTool(ctx, companyId, istekOf(arac, girdi)) },
    );
  // The work is done in prepare; the handler only hands on what that found.
  router.handle(vergiHesapOneriler, (_input, _ctx, found: VergiOnerileri) => found, {
    prepare: (input, ctx) => withPauses(suggestInputs(input, ctx), setImmediate),
  });
  router.handle(vergiHesapParametreDurumu, ({ arac, tarih }, { db }) => parametreDurumu(db, arac, tarih));
  router.handle(vergiHesapKaydet, kaydet, {
    // The result becomes the third argument of kaydet. The tool is prepared first, because kaydet
    // calculates anew. Without a company there are no records to compare with, so nothing counts
    // as taken.
    async prepare({ companyId, periodId, hesap }, ctx) {
      await prepareTool(ctx, companyId, hesap);
      return companyId
        ? withPauses(takenAmounts(ctx.db, { companyId, periodId }, hesap, todayOf(ctx)), setImmediate)
        : NOTHING_TAKEN;
    },
  });
  router.handle(vergiHesapListe, listCalculations);
  router.handle(vergiHesapGetir, ({ id }, ctx) => served(ctx, requireTaxCalculation(ctx, id)));
  router.handle(vergiHesapDurum, setStatus);
  router.handle(
    vergiHesapPdf,
    ({ id }, ctx, choice: OutputChoice | null) => finishOutput(ctx, deps, choice, { hesapId: id }),
    {
      prepare: (input, ctx) => preparePdf(input, ctx, deps),
    },
  );
}

/** The general rate stands in every new form; banks and their like pay a higher one (KVK md. 32/1). */
function genelOranUyarisi(naceCode: string | null, { girdi }: VergiHesapIstegi): string | null {
  // Tools whose input has no kurumTuru are left alone, as is any choice other than the general
  // rate.
  if (!('kurumTuru' in girdi) || girdi.kurumTuru !== 'genel') return null;
  if ('mukellef' in girdi && girdi.mukellef === 'kisi') return null;
  const finance = financeByActivity(naceCode);
  // Three answers are possible: "hayir" gives no warning, "evet" states that the code is a bank's
  // or financial institution's, and anything else only names the sector and makes the advice
  // conditional.
  if (finance === 'hayir') return null;
  const choose = `Kurum türünü "${KURUM_TURU_ADLARI.finans}" seçin (KVK md. 32/1).`;
  // In the conditional text the advice stands in mid-sentence, so its first word is put in lower
  // case; replace changes only that first match.
  return finance === 'evet'
    ? `Şirketin faaliyet kodu (${naceCode}) bir banka veya finans kurumununkidir, hesap ise genel oranla yapıldı. ${choose}`
    : `Şirketin faaliyet kodu (${naceCode}) finans sektöründedir, hesap ise genel oranla yapıldı. Şirket daha yüksek oranda vergi ödeyen kurumlardansa ${choose.replace('Kurum', 'kurum')}`;
}

/** What the law leaves to those who keep balance-sheet books. */
function yalnizBilancoda({ arac, girdi }: VergiHesapIstegi): string | null {
  // Here the whole tool is closed to other books, whereas the two below depend on the input: one
  // asset with the declining method, or one car sold with a renewal fund, is enough.
  if (arac === 'yenidenDegerleme')
    return 'Yeniden değerlemeyi yalnız bilanço esasına göre defter tutanlar yapabilir (VUK mükerrer md. 298/Ç); sonuç bu şirkete uymaz.';
  if (arac === 'amortisman' && girdi.varliklar.some(({ yontem }) => yontem === 'azalan'))
    return 'Azalan bakiyeler usulünü yalnız bilanço esasına göre defter tutanlar uygulayabilir (VUK mükerrer md. 315); bu şirket için normal yöntemi seçin.';
  return arac === 'binekOto' && girdi.araclar.some(({ satis }) => satis?.yenilemeFonu)
    ? 'Yenileme fonunu yalnız bilanço esasına göre defter tutanlar ayırabilir (VUK md. 328); bu şirkette satış kârı o yılın hasılatıdır.'
    : null;
}

/**
 * Gives undefined on purpose: the calculating handlers take nothing from it, and saving awaits it
 * only for its effect.
 */
const prepareTool = async (ctx: HandlerContext, companyId: string | null, istek: VergiHesapIstegi) => {
  await withPauses(beforeTool(ctx, companyId, istek), setImmediate);
  return undefined;
};

/**
 * Runs without awaiting anything. Warnings are pushed onto the raw result, so each has to be added
 * before toSonucDto turns it into what is sent and stored.
 */
function hesapla(ctx: HandlerContext, scope: ToolScope, istek: VergiHesapIstegi) {
  const { companyId, periodId } = scope;
  const sonuc = runTool(ctx, scope, istek);
  // This text is also a marker: a saved result is later searched for exactly the same sentence,
  // and if it is absent the company's type is reported as changed.
  const varsayim = sirketVarsayimi(ctx.db, scope, istek);
  if (varsayim) sonuc.uyarilar.push(varsayim);
  const oran = companyId && genelOranUyarisi(requireCompany(ctx.db, companyId).naceCode, istek);
  if (oran) sonuc.uyarilar.push(oran);
  const sure = istek.arac === 'kdvIade' && iadeSuresiUyarisi(istek.girdi, todayOf(ctx));
  if (sure) sonuc.uyarilar.push(sure);
  // A calculation for no company is treated as one with balance-sheet books, so the restrictions
  // below don't touch it.
  const defter = companyId ? bookTypeOfPeriod(ctx.db, companyId, periodId) : 'bilanco';
  // Other books don't stop the calculation; they add a warning and empty the cars' entries, which
  // must happen before the entries are gathered in the return.
  if (!isBalanceSheetBook(defter)) {
    const kural = yalnizBilancoda(istek);
    if (kural) sonuc.uyarilar.push(kural);
    // The cars carry their entries themselves.
    for (const arac of sonuc.binekOto?.araclar ?? []) arac.yevmiye = [];
  }
  return toSonucDto(sonuc, vergiYevmiyesi(istek, sonuc, companyYears(ctx.db, companyId, periodId), defter));
}

const served = (ctx: HandlerContext, row: TaxCalculationRow) =>
  toTaxCalculationDto(ctx, row, companyNamesOf(ctx.db, [row]));

/** Stores what the ledger gives now, never a result that the window computed earlier. */
function kaydet(
  { companyId, periodId, title, note, hesap }: InputOf<typeof vergiHesapKaydet>,
  ctx: HandlerContext,
  { basis, ...taken }: Taken,
) {
  // Checked before anything is calculated or written; a calculation for no company may be saved
  // without it.
  if (companyId) requireActiveCompany(ctx, companyId);
  const sonuc = hesapla(ctx, { companyId, periodId }, hesap);
  const { asOf, parametreler, eksikParametreler } = sonuc;
  const after = {
    kind: hesap.arac,
    title,
    periodLabel: periodLabelOf(hesap, asOf),
    asOf,
    unverified: sonuc.dogrulanmali,
  };
  // The fields of after go into both the row and the audit record, so the two agree. The names
  // within sourcesJson are read back by the schema in settled.ts, which replaces a missing one by
  // a default without complaint: were teklifler renamed, for instance, it would read as null and
  // amounts offered since would go unnoticed.
  const values = {
    ...after,
    companyId,
    note,
    inputJson: canonicalJson(hesap.girdi),
    resultJson: canonicalJson(sonuc),
    basisJson: basisJson(basis),
    sourcesJson: canonicalJson({ parametreler, eksikParametreler, periodId, ...taken }),
    summary: sonuc.ozet,
  };
  const row = saveWithHistory(taxCalculations, values, ctx.repo, 'Vergi hesabı kaydedildi');
  auditRecord(ctx, { table: TABLE, id: row.id, companyId, after });
  return served(ctx, row);
}

function listCalculations(
  { companyId, arac, includeArchived, offset, limit }: InputOf<typeof vergiHesapListe>,
  ctx: HandlerContext,
) {
  const { db, scope } = ctx;
  // The company filter is limited to what the user can reach, even when a single company is asked
  // for.
  const { rows, total } = pageOfTaxCalculations(
    db,
    {
      companyIds: companyIdsInReach({ db, scope }, companyId),
      kind: arac ?? undefined,
      statuses: includeArchived ? [] : ['aktif'],
    },
    offset,
    limit,
  );
  // Names are looked up once for the whole page rather than for each row.
  const names = companyNamesOf(db, rows);
  return { rows: rows.map((row) => toTaxCalculationDto(ctx, row, names)), total };
}

function setStatus({ id, ...change }: InputOf<typeof vergiHesapDurum>, ctx: HandlerContext) {
  // Read before the change, since the audit record needs the status that the row had until then.
  const current = requireTaxCalculation(ctx, id);
  const { companyId } = current;
  if (companyId) requireCompany(ctx.db, companyId);
  const row = changeStatus(ctx, taxCalculations, current, change, ['aktif']);
  auditRecord(ctx, {
    table: TABLE,
    id,
    companyId,
    before: { status: current.status },
    after: { status: row.status },
    reason: change.reason,
  });
  return served(ctx, row);
}
