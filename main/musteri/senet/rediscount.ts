/*
 * Computes the rediscount of a company's notes on a valuation day and sets it beside the balances
 * booked for that day. The portfolio becomes input lines, hesaplaReeskont values them, and the
 * trial balance is looked up separately, so that the lack of one costs only that side of the
 * comparison. Where no trial balance can be used, a reason in words takes its place in the answer.
 */
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import type { senetReeskont } from '#shared/contracts/musteri/senet.ts';
import { D } from '#shared/money/decimal.ts';
import { fromMinor } from '#shared/money/minor.ts';
import {
  reeskontBakiyeleri,
  SENET_REESKONT_HESAPLARI,
  senetReeskontGirdisi,
  senetReeskontKarsilastir,
} from '#shared/musteri/senet/rediscount.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { hesaplaReeskont } from '#shared/vergi/degerleme/reeskont.ts';
import type { VergiSonuc } from '#shared/vergi/hesap/result.ts';
import { cappedFigures } from '#shared/wire/capped-figures.ts';
import { figuresToDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../db/connection.ts';
import { donemOf } from '../../db/stores/belge/current-ledger.ts';
import { listFiscalPeriods } from '../../db/stores/sirket/periods.ts';
import type { HandlerContext } from '../../router/context.ts';
import { calistirmaNedeni, mizanSatirlari } from '../../vergi/girdiler/analysis.ts';
import { vergiParametreSeti } from '../../vergi/girdiler/parameters.ts';
import { loadPortfolio } from './portfolio.ts';

/** The trial balance of the period that ends on the valuation date, or why there is none. */
function degerlemeMizani(db: Db, companyId: string, periodId: string | null, date: string) {
  // The caller tells the two outcomes apart by the `mizan` key, so a refusal must not carry that
  // key.
  const none = (reason: string) => ({ neden: `${reason} Mizan karşılaştırması yapılamadı.` });
  const mismatch = (endDate: string) =>
    none(
      `Seçilen mizanın dönem sonu (${formatDateTR(endDate)}) değerleme günüyle (${formatDateTR(date)}) aynı değil.`,
    );
  const ending = listFiscalPeriods(db, companyId).filter(({ endDate }) => endDate === date);
  // More than one period may end on the day: the chosen one wins if it is among them, otherwise
  // the first is taken.
  const period = ending.find(({ id }) => id === periodId) ?? ending[0];
  if (!period) {
    const named = periodId && donemOf(db, companyId, periodId);
    return named
      ? mismatch(named.endDate)
      : none(`Değerleme günü (${formatDateTR(date)}) ile biten bir mali dönem kayıtlı değil.`);
  }
  const accounts = SENET_REESKONT_HESAPLARI.value.map(({ reeskontHesabi }) => reeskontHesabi);
  const read = mizanSatirlari(db, companyId, accounts, { periodId: period.id });
  if (!read)
    return none(
      calistirmaNedeni(db, companyId, period.id) ?? 'Bu dönem için tamamlanmış analiz çalıştırması yok.',
    );
  // The run carries a period end of its own, so the day is compared again although the period
  // already matched.
  if (read.run.periodEnd !== date) return mismatch(read.run.periodEnd);
  return {
    mizan: { runId: read.run.id, periodLabel: read.run.periodLabel },
    bakiyeler: reeskontBakiyeleri(read.satirlar),
  };
}

function totalsOfResult({ kalemler, ozet, uyarilar }: VergiSonuc) {
  // A figure that the result lacks stays null, which must remain distinct from a computed zero.
  const total = (wanted: string) => kalemler.find(({ key }) => key === wanted)?.figure ?? null;
  return cappedFigures({
    alacakReeskontu: total('alacakReeskontu'),
    borcReeskontu: total('borcReeskontu'),
    netEtki: total('netEtki'),
    ozet,
    uyarilar,
  });
}

export function rediscountNotes(
  { companyId, periodId, yalnizSatirlar, ...terms }: InputOf<typeof senetReeskont>,
  { db }: HandlerContext,
): ResultOf<typeof senetReeskont> {
  const { degerlemeTarihi } = terms;
  const input = senetReeskontGirdisi(loadPortfolio(db, [companyId]), degerlemeTarihi);
  const lines = {
    ...input,
    degerlemeTarihi,
    hesaplama: null,
    karsilastirma: [],
    mizan: null,
    mizanNedeni: null,
  };
  // Whoever wants the lines alone leaves before the tax parameters and the trial balance are read;
  // the nulls and the empty comparison above are then the final answer.
  if (yalnizSatirlar) return lines;

  const satirlar = input.satirlar.map(({ aciklama, hesap, vade, nominalMinor, source }) => ({
    aciklama,
    hesap,
    vade,
    nominal: fromMinor(nominalMinor),
    kaynaklar: [source],
  }));
  // Without lines there is no calculation, yet the comparison below still runs, with `computed`
  // giving null for each account.
  const result = satirlar.length
    ? hesaplaReeskont({ ...terms, satirlar }, vergiParametreSeti(db, 'reeskont'))
    : null;
  // The result keeps the amount of an account as text under `reeskont_` and the account's code;
  // anything but text counts as not computed.
  function computed(hesap: string) {
    const value = result?.bilgiler[`reeskont_${hesap}`];
    return typeof value === 'string' ? D(value) : null;
  }
  const booked = degerlemeMizani(db, companyId, periodId, degerlemeTarihi);
  // Just one of `mizan` and `mizanNedeni` is overwritten here; the other keeps its null from
  // `lines`.
  return {
    ...lines,
    hesaplama: result && totalsOfResult(result),
    karsilastirma: figuresToDto(senetReeskontKarsilastir(input, computed, booked)),
    ...('mizan' in booked ? { mizan: booked.mizan } : { mizanNedeni: booked.neden }),
  };
}
