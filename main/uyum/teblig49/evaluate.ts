/*
 * Judges the amounts of a certification check against the thresholds and shapes the outcome into
 * the result that is stored and printed. `evaluateCheck` lets `baglamCoz` settle the company, the
 * period and the dates, keeps the amounts that count, has `degerlendirTeblig49` judge them and
 * adds deadlines, penalty and notes. Amounts arrive in minor units, are `Decimal` while they are
 * judged and leave in minor units again. No check is saved here, so the same call serves a save, a
 * report on unsaved input and the later test of whether a saved check is outdated.
 */
import type { Teblig49Girdi } from '#shared/contracts/uyum/teblig49.ts';
import type { Teblig49Sonuc } from '#shared/contracts/uyum/teblig49-records.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { Decimal } from '#shared/money/decimal.ts';
import { decimalToMinor, minorToDecimal } from '#shared/money/minor.ts';
import { lawDayWithin } from '#shared/parametre/tax-year.ts';
import { taxedTypeOn } from '#shared/sirket/companies/association-business.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import {
  COMPANY_TYPE_LABELS,
  corporateTaxExemption,
  MERKEZ_KV_SIRKET_TURLERI,
} from '#shared/sirket/companies/company-types.ts';
import { formatPeriod } from '#shared/sirket/periods/periods.ts';
import { teblig49CezaCoz, teblig49Sureleri } from '#shared/uyum/teblig49/deadlines.ts';
import { degerlendirTeblig49 } from '#shared/uyum/teblig49/evaluate.ts';
import { kapsamDisiNotu, TEBLIG49_SORUMLULUK_NOTU, yasalSureNotlari } from '#shared/uyum/teblig49/guide.ts';
import { kalemlerOf, TEBLIG49_VERGI_TURU_ADLARI, teblig49Maddeleri } from '#shared/uyum/teblig49/items.ts';
import type { ThresholdState } from '#shared/uyum/teblig49/thresholds.ts';
import { figuresToDto } from '#shared/wire/figure-dto.ts';
import type { Access } from '../../analiz/context/records.ts';
import { companyYears, namedFiscalYear } from '../../db/stores/sirket/fiscal-years.ts';
import { getFiscalPeriod } from '../../db/stores/sirket/periods.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';
import { requireCompany } from '../../sirket/companies/company.ts';

/** `donemSonu` is the day of the thresholds; deadlines count from `yilSonu`, the end of the whole fiscal year. */
export function baglamCoz(
  ctx: Access,
  { companyId, periodId, yil }: Pick<Teblig49Girdi, 'companyId' | 'periodId' | 'yil'>,
) {
  // Access comes first, before any data of the company is read.
  if (companyId) ctx.assertCompanyAccess(companyId);
  const company = { companyId, companyName: companyId && companyLabel(requireCompany(ctx.db, companyId)) };
  // Without a period both dates come from the end of the fiscal year that is named by `yil`. A
  // `periodId` that comes without a company lands here too and is dropped.
  if (!companyId || !periodId) {
    const fiscalYear = namedFiscalYear(ctx.db, companyId, yil);
    return {
      ...company,
      periodId: null,
      periodLabel: null,
      yil,
      donemSonu: lawDayWithin(fiscalYear, fiscalYear.endDate),
      yilSonu: fiscalYear.endDate,
      uyarilar: [],
    };
  }
  const period = getFiscalPeriod(ctx.db, periodId);
  // The optional chaining lets an unknown period fail with the same message as a period of another
  // company.
  if (period?.companyId !== companyId)
    throw new ZvError('DOGRULAMA', 'Seçilen dönem bu şirkete ait değil. Üst çubuktan dönemi yeniden seçin.');
  const periodLabel = formatPeriod(period);
  const years = companyYears(ctx.db, companyId);
  const fiscalYear = years.fiscalYearOf(period);
  // For a period that ends on 31 March in a calendar fiscal year, `lawDayWithin` is given 31
  // March, while the deadlines count from 31 December.
  const { endDate: yilSonu, unsure } = fiscalYear;
  // Shown only for a period that doesn't close its fiscal year. It is a warning and doesn't stop
  // the evaluation.
  const interim = `Seçili dönem (${periodLabel}) geçici dönemdir. 49 No'lu Tebliğ yıllık kurumlar / gelir vergisi beyannamesi içindir; geçici vergi beyannamesinde istisna / indirim bölümleri bulunmaz.`;
  // The year that was asked for is ignored in this branch: the period's own year wins. The PDF
  // reading relies on that to notice a return of another year.
  return {
    ...company,
    periodId,
    periodLabel,
    yil: period.year,
    donemSonu: lawDayWithin(fiscalYear, period.endDate),
    yilSonu,
    uyarilar: [...(years.closesYear(period) ? [] : [interim]), ...(unsure ? [unsure] : [])],
  };
}

/** Why the company files the other return, whose report is due in another month. */
function otherReturnOf({ db }: Access, companyId: string, day: string, gv: boolean): string | null {
  // The type is taken for the day that is passed in, here the end of the fiscal year. Null means
  // that the type gives no reason against the chosen tax.
  const type = taxedTypeOn(requireCompany(db, companyId), day);
  if (!gv) return corporateTaxExemption(type);
  return MERKEZ_KV_SIRKET_TURLERI.includes(type)
    ? `${COMPANY_TYPE_LABELS[type]} gelir vergisi beyannamesi vermez; kurumlar vergisini seçin.`
    : null;
}

/**
 * `esikler` is taken out under the name `_` just to keep it from the rest in `state`, which is
 * spread into the DTO.
 */
export const esikDurumuDto = ({ figures, refs, esikler: _, ...state }: ThresholdState) => ({
  ...figuresToDto(figures),
  parametreler: refs,
  ...state,
});

/**
 * Swaps `tutar` for `tutarMinor`, so that no `Decimal` is left in the items of the result.
 */
const inMinor = <Item extends { tutar: Decimal }>({ tutar, ...item }: Item) => ({
  ...item,
  tutarMinor: decimalToMinor(tutar),
});

/** The result, and the amounts that count: those above zero of the chosen tax. */
export function evaluateCheck(
  ctx: Access,
  girdi: Teblig49Girdi,
): { result: Teblig49Sonuc; amounts: Record<string, number>; otherReturn: string | null } {
  const { vergiTuru } = girdi;
  const gv = vergiTuru === 'GV';
  const { yil, donemSonu: asOf, yilSonu, uyarilar, ...baglam } = baglamCoz(ctx, girdi);
  const ids = Object.values(kalemlerOf(gv)).flatMap((items) => items.map(({ id }) => id));
  // With 150000 for an item of the chosen tax, 0 for a second one and 5000 for an item that
  // belongs to the other tax alone, just the first stays. Amounts left over from the other tax
  // therefore can't influence the judgement.
  const entered = Object.entries(girdi.tutarlar).filter(([id, minor]) => minor > 0 && ids.includes(id));
  const parametreler = legalParameterSet(ctx.db).set;
  const tutarlar = Object.fromEntries(entered.map(([id, minor]) => [id, minorToDecimal(minor)]));
  const full = degerlendirTeblig49({ tutarlar, gv, yil, asOf, parametreler });
  const { durum, degerlendirme: judged, toplamlar, kontroller, bentler, sonucCumlesi } = full;
  // `judged` can be missing. The deadlines are then worked out without the ids of the items that
  // need certification, and `sonuc` stays empty, which `kaydet` refuses to save.
  const sureler = teblig49Sureleri(gv, yilSonu, judged?.zorunluIdler);
  const otherReturn = baglam.companyId ? otherReturnOf(ctx, baglam.companyId, yilSonu, gv) : null;
  // `otherReturn` goes out on its own and also as the first warning inside the result.
  // `outdatedCheck` needs both: it looks for the fresh sentence in the stored result.
  return {
    otherReturn,
    amounts: Object.fromEntries(entered),
    result: {
      durum,
      vergiTuru,
      yil,
      asOf,
      baglam,
      bentler,
      sonucCumlesi,
      sureler,
      ...figuresToDto({
        toplamlar,
        kontroller,
        ceza: teblig49CezaCoz(parametreler, sureler.uygulananSonGun),
      }),
      turAd: TEBLIG49_VERGI_TURU_ADLARI[vergiTuru],
      mdNo: teblig49Maddeleri(gv).esik,
      esikler: esikDurumuDto(full.esik),
      sonuc: judged && {
        tasdikZorunlu: judged.tasdikZorunlu,
        zorunluSayisi: judged.zorunluSayisi,
        ucAyVar: judged.ucAyVar,
        tetik: judged.tetik,
        mustakil: judged.sonucMustakil.map(inMinor),
        diger: judged.sonucDiger.map(inMinor),
        uygulamalar: judged.sonucUyg.map(inMinor),
        kapsamDisi: judged.sonucX.map(inMinor),
      },
      yasalNotlar: yasalSureNotlari(gv),
      kapsamDisiNotu: kapsamDisiNotu(gv),
      uyarilar: [otherReturn, ...uyarilar, ...full.uyarilar].filter((warning) => warning !== null),
      sorumlulukNotu: TEBLIG49_SORUMLULUK_NOTU,
    },
  };
}
