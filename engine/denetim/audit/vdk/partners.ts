/*
 * Turns a company's dealings with its partners and other related parties into audit outcomes:
 * money drawn, interest-free loans, undocumented trade, unpaid capital and thin capitalisation. An
 * evaluator stops with an outcome that explains itself as soon as an input is lacking or a base is
 * zero, and rates a figure against its limit only after that. The three thin-capital scenarios
 * share thinCapBase, so they judge the same debt and the same equity. Where the books leave a day
 * unknown, the scenarios that use the ratio prefer "not computable" to a rating that the missing
 * day could overturn.
 */
import { tabloRef } from '#shared/analiz/tablolar/lines/source-refs.ts';
import { debitNetOf } from '#shared/analiz/tablolar/lines/sums.ts';
import { THIN_CAP_ATTENTION_FACTOR } from '#shared/denetim/audit/method.ts';
import { Decimal, ZERO } from '#shared/money/decimal.ts';
import { outsideCapitalRule } from '#shared/sirket/companies/capital-rules.ts';
import { formatTRY } from '#shared/text/display.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import { PARTNER_ACCOUNTS } from '#shared/vergi/adat/year.ts';
import { equityWithoutProfit, foundingEquity, untaxedEquityNote } from '#shared/vergi/uyum/equity-basis.ts';
import { dueInterestText, highestText } from '../../../kapanis/items/partners.ts';
import { relatedDebtOf, totalOf } from '../../../uyum/thin-cap.ts';
import type { RelatedParty } from '../input.ts';
import { relatedSum, requireRelated, tradeOfWholeYear } from '../toolkit/answers.ts';
import {
  type Books,
  credit,
  debit,
  equity,
  sourcesOf,
  sumLines,
  totalAssets,
  under,
  yearlySales,
} from '../toolkit/books.ts';
import { given, requireCurrent, requireIncome, ZERO_ASSETS, ZERO_SALES } from '../toolkit/guards.ts';
import {
  type AuditEvalContext,
  type Evaluators,
  flagOutcome,
  graded,
  isOutcome,
  limitOf,
  NOT_MET,
  need,
  notComputable,
  outsideScope,
  ratioOutcome,
  result,
  valueOutcome,
} from '../toolkit/outcomes.ts';
import { change, count, growth, ratioOf, tl } from '../toolkit/values.ts';

/**
 * Written without Turkish letters, so it must be tested on text that has been through
 * normalizeForSearch; a raw "Örtülü sermaye" would not match.
 */
const KKEG_ORTULU = /ortulu\s*sermaye/;

/** Account by account: what is owed to one partner doesn't pay for what another has drawn. */
const owedByPartners = (books: Books) =>
  sumLines(
    under(books, ...PARTNER_ACCOUNTS).filter((line) => debitNetOf(line).gt(0)),
    debitNetOf,
  );

/**
 * Gathers debt and equity for the OS_ evaluators. It returns an outcome instead of figures when
 * the rule doesn't reach this type of company or there is no current trial balance, and callers
 * must let that outcome through.
 */
function thinCapBase(ctx: AuditEvalContext) {
  const { cur, opening, input } = ctx;
  const outside = outsideCapitalRule('ORTULU_SERMAYE', input.company.companyType);
  if (outside) return outsideScope(outside);
  if (!cur) return need('mizan');
  const partners = credit(cur, '331', '431');
  // Rows already contained in the partner accounts are dropped, because the listed loans are added
  // to the balances of 331 and 431 below and would count twice.
  const loans = (input.answers.iliskili ?? []).filter(
    (row) => row.direction === 'borc_alma' && !row.inPartnerAccounts,
  );
  const related = relatedDebtOf(cur.lines, input.marks ?? [], input.partnerYear, input.earlierBalances);
  const ofPartners = totalOf(related.components.filter(({ ofPartner }) => ofPartner));
  // The same debt may stand in the list and on a marked account.
  const listed = relatedSum(ctx, loans, 'İlişkili kişi borcu');
  const withListed = partners.value.plus(listed.value);
  const declared = input.beyanname?.ortuluSermaye?.ortakBorcEnYuksek ?? ZERO;
  // Three measures of one debt, so the largest is taken and they are never added up. With 400 on
  // 331 and 431, 100 listed, 450 by the marked accounts and 550 declared, the candidates are 500,
  // 450 and 550, and borc is 550.
  const borc = Decimal.max(withListed, related.total, declared);
  // The founding capital is tried only when there is no opening balance; an opening balance takes
  // precedence even if the founding day is known.
  const founding = !opening && input.foundedOn ? foundingEquity(cur.lines, input.foundedOn) : null;
  const ozkaynak = founding?.value ?? equity(opening ?? cur);
  const ofCurrent = founding ? 'Ödenmiş sermaye' : 'Cari dönem özkaynak toplamı';
  const label = opening ? 'Önceki dönem özkaynak toplamı' : ofCurrent;
  const ofYearEnd = founding ? 'kuruluşta ödenmiş sermaye' : 'önceki dönem yok; cari dönem sonu kullanıldı';
  const ozkaynakKaynak = opening ? 'önceki dönem sonu' : ofYearEnd;
  // The sources follow the larger of the two computed sums; on a tie the accounts and the list are
  // cited.
  const debtSources = withListed.gte(related.total)
    ? sourcesOf(partners, listed)
    : related.components.map(({ source }) => source);
  // borc and ozkaynak are the figures shown to the user, while most and least mark how far the
  // unknown days could move them. With an opening balance or founding capital, least equals
  // ozkaynak and the equity leaves no doubt of that kind.
  return {
    partners: Decimal.max(partners.value, ofPartners),
    borc,
    /** What it may have come to on a day of which no ledger tells. */
    most: declared.gt(0) ? borc : Decimal.max(borc, related.most),
    ozkaynak,
    /** What it may have been on the year's first day, which no books tell. */
    least: opening || founding ? ozkaynak : equityWithoutProfit(ozkaynak, cur.lines, cur.sheet),
    ozkaynakKaynak,
    doubt: opening
      ? untaxedEquityNote(opening.lines, opening.sheet)
      : (founding?.note ??
        'Önceki dönem bilançosu olmadığı için dönem sonu özkaynak kullanıldı; kanun dönem başı özkaynağı esas alır.'),
    sources: [...debtSources, tabloRef('PASIF.OZKAYNAK', label, ozkaynak)],
  };
}

const DAYS_UNKNOWN =
  'Hesapların alacak toplamına göre ilişkili borç dönem içinde kanuni katı aşmış olabilir; son gün aşmıyor. 331–333, 431–433 ve işaretli hesapların yıl başından dönem sonuna kadarki muavinini yükleyin.';

const OPENING_UNKNOWN =
  'Dönem başı özkaynak bilinmiyor; dönem sonu özkaynaktan bu dönemin kârı çıkarılınca ilişkili borç kanuni katı aşıyor. Önceki yıl sonunun mizanını yükleyip analiz edin.';

/** Within the limit by the equity of the last day alone. */
const restsOnProfit = (
  { borc, ozkaynak, least }: { [Key in 'borc' | 'ozkaynak' | 'least']: Decimal },
  limit: Decimal,
) => borc.lt(ozkaynak.times(limit)) && borc.gt(least.times(limit));

/** The rows that lack the mark; a row from the ledger that nobody has marked is not held against the company. */
function without(rows: readonly RelatedParty[], mark: 'interestCharged' | 'documented') {
  // Only a row from the ledger can be unmarked in this sense; a row entered by hand with
  // "bilinmiyor" counts as lacking the mark.
  const unmarked = (row: RelatedParty) => row.fromSystem && row[mark] === 'bilinmiyor';
  const found = rows.filter((row) => row[mark] !== 'evet' && !unmarked(row));
  // One certain row is enough to go on with. A ledger row without a mark beside a "hayir" row
  // gives one found and no doubt; the same row beside an "evet" row gives none found and unknown
  // set.
  return { found, unknown: !found.length && rows.some(unmarked) };
}

/** Hidden earnings and thin capitalisation. */
export const PARTNER_EVALUATORS: Evaluators = {
  OK_ADAT_FAIZ: given(requireIncome, (books, ctx, row) => {
    const outside = outsideCapitalRule('ORTAK_ADATI', ctx.input.company.companyType);
    if (outside) return outsideScope(outside);
    const limit = limitOf(ctx, row);
    if (isOutcome(limit)) return limit;
    const assets = totalAssets(books).value;
    if (assets.lte(0)) return notComputable(ZERO_ASSETS);
    if (!ctx.partnerInterest) return need('mizan');
    const { drawn: lastDay, highest, owed, due, charged, booked, reason } = ctx.partnerInterest;
    // The highest balance of the period counts if it exceeds that of the last day, so a debt
    // repaid shortly before the close still shows. Without a highest balance the last day stands.
    const amount = highest?.value.gt(lastDay.value) ? highest.value : lastDay.value;
    // Doubt about the booked interest matters only if something was drawn or that is itself
    // unclear; with a known zero the evaluation goes on.
    if (booked === 'belirsiz' && (owed === 'belirsiz' || amount.gt(0)))
      return notComputable(
        `Ortaklardan alacaklar ${formatTRY(amount)}, kaydedilen faiz geliri ${formatTRY(charged.value)}${due.value ? `, ${dueInterestText(due)}` : ''}: ${reason}.`,
      );
    const value = ratioOf(amount, assets);
    // Without booked interest any amount above zero earns at least the lower grade, and the limit
    // decides on the higher one. Drawings of 50 on assets of 1,000 give 0.05: with a limit of 0.02
    // that is the higher grade, while 10 would give 0.01 and the lower.
    const free = amount.gt(0) && booked === 'hayir';
    return result(
      row,
      graded(free && value.gte(limit.value), free),
      { value, sources: sourcesOf(lastDay, charged) },
      {
        alacak: highest && amount.eq(highest.value) ? highestText(highest) : tl(lastDay),
        faiz: tl(charged),
        esik: limit.esik,
      },
    );
  }),

  OK_ILISKILI_FAIZSIZ: given(requireRelated, ({ rows }, ctx, row) => {
    if (!ctx.cur) return need('mizan');
    const { found, unknown } = without(
      rows.filter(({ direction }) => direction === 'borc_verme'),
      'interestCharged',
    );
    if (unknown)
      return notComputable(
        'İlişkili taraflara verilen borçlar sistemde bulundu ama faiz alınıp alınmadığı kayıtlarda yok; ilişkili kişi işlemlerinde faiz bilgisini girin.',
        'iliskili',
      );
    const sum = relatedSum(ctx, found);
    return ratioOutcome(
      ctx,
      row,
      sum,
      totalAssets(ctx.cur),
      { tutar: tl(sum), adet: count(found.length) },
      ZERO_ASSETS,
    );
  }),

  OK_ILISKILI_BELGESIZ: given(requireRelated, ({ rows }, ctx, row) => {
    // A second guard beside requireRelated: the rows are divided by yearly sales, so the income
    // accounts are needed too.
    const books = requireIncome(ctx);
    if (isOutcome(books)) return books;
    const { found, unknown } = without(
      rows.filter(({ direction }) => direction !== 'borc_alma'),
      'documented',
    );
    if (unknown)
      return notComputable(
        'İlişkili taraflarla işlemler sistemde bulundu ama belge durumu kayıtlarda yok; ilişkili kişi işlemlerinde belge bilgisini girin.',
        'iliskili',
      );
    // May end the evaluation with an outcome of its own, so it has to run before the rows are
    // summed and compared with a year's sales.
    const yearly = tradeOfWholeYear(ctx, found);
    if (yearly) return yearly;
    const sum = relatedSum(ctx, found);
    // What is left of a part of the year are loans, the balances of one day.
    return ratioOutcome(
      ctx,
      row,
      sum,
      yearlySales(books, ctx.input.period),
      { tutar: tl(sum), adet: count(found.length) },
      ZERO_SALES,
    );
  }),

  OK_ORTAK_CARI_ARTIS: given(requireCurrent, (books, ctx, row) => {
    if (!ctx.prev) return need('onceki_mizan');
    const [now, before] = [owedByPartners(books), owedByPartners(ctx.prev)];
    const vars = { onceki: tl(before), cari: tl(now) };
    // Growth from zero has no meaning, so an empty earlier balance yields false and falls through
    // to the branch below. A growth of exactly zero is still a Decimal object, hence truthy, and
    // is rated here.
    const value = before.value.gt(0) && growth(now.value, before.value);
    if (value) return valueOutcome(ctx, row, { value, sources: sourcesOf(now, before) }, vars, change(value));
    const limit = limitOf(ctx, row);
    if (isOutcome(limit)) return limit;
    const arose = now.value.gt(0);
    // No ratio exists here, so the amount itself is the value and the unit is switched to money.
    // The limit is only shown, and a new debt can't reach the higher grade.
    return result(
      { ...row, unit: 'para' },
      graded(false, arose),
      now,
      { ...vars, esik: limit.esik },
      arose ? 'önceki dönemde yokken oluştu' : 'değişim yok',
    );
  }),

  OK_ODENMEMIS_SERMAYE: given(requireCurrent, (books, ctx, row) => {
    const limit = limitOf(ctx, row);
    if (isOutcome(limit)) return limit;
    const [capital, unpaid, owed] = [credit(books, '500'), debit(books, '501'), owedByPartners(books)];
    if (capital.value.lte(0))
      return notComputable('Sermaye hesabı (500) bulunamadığı için oran hesaplanamadı.');
    const value = ratioOf(unpaid.value, capital.value);
    // Both conditions are needed: with 1,000 on 500 and 400 on 501 the ratio is 0.4, but even
    // above the limit it counts only while partners also owe the company money.
    return result(
      row,
      graded(false, value.gte(limit.value) && owed.value.gt(0)),
      { value, sources: sourcesOf(capital, unpaid, owed) },
      { odenmemis: tl(unpaid), alacak: tl(owed), esik: limit.esik },
    );
  }),

  OS_KAT: given(thinCapBase, (base, ctx, row) => {
    const { borc, most, ozkaynak, ozkaynakKaynak, doubt, sources } = base;
    const limit = limitOf(ctx, row);
    if (isOutcome(limit)) return limit;
    // With a limit of 3, debt of 500 is within equity of 200 (600) but beyond a least equity of
    // 150 (450), so the verdict would hang on this year's profit.
    if (restsOnProfit(base, limit.value)) return notComputable(OPENING_UNKNOWN, 'onceki_mizan');
    const attention = limit.value.times(THIN_CAP_ATTENTION_FACTOR.value);
    // Debt at or above the attention level is rated anyway. Below it, a possible peak over the
    // limit makes a low grade unprovable: with equity 100, limit 3 and attention 2, debt of 150
    // that may have reached 350 is left open.
    if (ozkaynak.gt(0) && most.gt(ozkaynak.times(limit.value)) && borc.lt(ozkaynak.times(attention)))
      return notComputable(DAYS_UNKNOWN);
    const vars = {
      borc: tl(borc),
      ozkaynak: tl(ozkaynak),
      esik: limit.esik,
      ozkaynakKaynak,
    };
    // Stands before the equity check, so a company without related debt is rated low even when its
    // equity is zero or negative.
    if (borc.lte(0))
      return result(
        row,
        'dusuk',
        { value: ZERO, sources },
        { ...vars, deger: '0,00' },
        'ilişkili kişi borcu yok',
      );
    // Dividing by negative equity would give a negative ratio, which would pass as far below the
    // limit.
    if (ozkaynak.lte(0))
      return notComputable(
        'Dönem başı özkaynak sıfır veya negatif olduğu için oran hesaplanamadı; “Özkaynak negatifken ortaklardan borç” senaryosuna bakın.',
      );
    const value = ratioOf(borc, ozkaynak);
    const level = graded(value.gte(limit.value), value.gte(attention));
    return result(row, level, { value, sources, estimated: doubt !== null, note: doubt ?? undefined }, vars);
  }),

  OS_KKEG: given(thinCapBase, (base, ctx, row) => {
    const { borc, ozkaynak, sources } = base;
    const { beyanname } = ctx.input;
    if (!beyanname) return need('kv_beyanname');
    const limit = limitOf(ctx, row);
    if (isOutcome(limit)) return limit;
    if (restsOnProfit(base, limit.value)) return notComputable(OPENING_UNKNOWN, 'onceki_mizan');
    if (ozkaynak.lte(0) && borc.gt(0))
      return notComputable('Dönem başı özkaynak sıfır veya negatif; örtülü sermaye oranı hesaplanamadı.');
    // Equity at or below zero gets here only without debt, for which zero is the right ratio.
    const value = ozkaynak.gt(0) ? ratioOf(borc, ozkaynak) : ZERO;
    const over = value.gte(limit.value);
    // Either trace is enough: an item whose name matches, or an interest expense above zero in the
    // declaration's own thin-capital part.
    const listed =
      beyanname.kkegKalemleri.some(({ ad }) => KKEG_ORTULU.test(normalizeForSearch(ad))) ||
      beyanname.ortuluSermaye?.faizGideri?.gt(0);
    const found = listed
      ? 'örtülü sermaye kalemi var'
      : 'örtülü sermaye faiz veya kur farkı kalemi bulunamadı';
    // Just one grade can be raised: the ratio has reached the limit and the declaration shows no
    // such item.
    return result(
      row,
      graded(over && !listed, false),
      { value, sources },
      { esik: limit.esik, kkegDurum: over ? found : 'oran kanuni katın altında; KKEG kalemi gerekmiyor' },
    );
  }),

  OS_NEGATIF_OZKAYNAK: given(thinCapBase, ({ partners, ozkaynak, sources }, _ctx, row) => {
    // Uses the partners' share and not borc, so debt to other related parties alone doesn't raise
    // the flag. Equity of exactly zero counts as met.
    const holds = ozkaynak.lte(0) && partners.gt(0);
    return flagOutcome(row, holds, sources, holds ? 'Özkaynak negatif, ortak borcu var' : NOT_MET, {
      ozkaynak: tl(ozkaynak),
      borc: tl(partners),
    });
  }),
};
