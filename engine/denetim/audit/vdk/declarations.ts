/*
 * Compares what was declared in returns, notification forms and typed answers with other
 * declarations and with the trial balance. An evaluator first gathers both sides, preferring what
 * was filed to what was typed where both may exist, then rules out a base that can't be divided
 * by, and last hands a gap, ratio or count to an outcome builder. The VAT helpers of the toolkit
 * serve two purposes here: they put VAT on booked sales before money or cheques are set against
 * them, and they tell whether a gap in the VAT base comes from sales that bear none.
 */
import { sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import { beyannameTicariSonuc } from '#shared/belge/taninma/beyanname/meta.ts';
import { YES_NO_TEXT } from '#shared/denetim/audit/answers.ts';
import { KKEG_LIST_TOLERANCE } from '#shared/denetim/audit/method.ts';
import { D, Decimal, toMoney, ZERO } from '#shared/money/decimal.ts';
import { answered, answerSources, lacking, periodKdv, wholePeriodSum } from '../toolkit/answers.ts';
import { type Amount, debit, movement, netSales, sourcesOf } from '../toolkit/books.ts';
import { given, lacksMovement, requireCurrent, requireIncome, requireReturn } from '../toolkit/guards.ts';
import {
  type Evaluator,
  type Evaluators,
  flagOutcome,
  graded,
  isOutcome,
  isRaised,
  need,
  notComputable,
  ratioOutcome,
  result,
  valueOutcome,
} from '../toolkit/outcomes.ts';
import { vatInclusiveSales } from '../toolkit/reckoned-vat.ts';
import { domesticSales, isWholeVatBooked } from '../toolkit/untaxed-sales.ts';
import { excess, ratioOf, relativeGap, tl } from '../toolkit/values.ts';

/**
 * Builds the evaluator for one pair of totals. The gap is relative to the ledger, so a form of 90
 * against a ledger of 100 gives 0.1, and so does a form of 110. A ledger total of zero or less is
 * turned away first, since a share of it would mean nothing.
 */
const formGap =
  (
    formField: 'baToplamMinor' | 'bsToplamMinor',
    ledgerField: 'defterAlisToplamMinor' | 'defterSatisToplamMinor',
  ): Evaluator =>
  (ctx, row) => {
    const form = answered(ctx, 'beyan_uyum', ctx.input.answers.beyanUyum?.[formField]);
    const ledger = answered(ctx, 'beyan_uyum', ctx.input.answers.beyanUyum?.[ledgerField]);
    if (!form || !ledger) return need('beyan_uyum');
    if (ledger.value.lte(0))
      return notComputable('Defterdeki toplam sıfır olduğu için karşılaştırma yapılamadı.');
    return valueOutcome(
      ctx,
      row,
      { ...form, value: relativeGap(form.value, ledger.value) },
      { form: tl(form), defter: tl(ledger) },
    );
  };

/**
 * Counts the corrections of the given kinds that lower what was declared. The typed list and the
 * filed record may overlap, so the larger count is taken and not the sum: 2 typed and 3 recorded
 * make 3.
 */
const correctionCount =
  (...types: string[]): Evaluator =>
  (ctx, row) => {
    const { answers, filed } = ctx.input;
    const typed = answers.beyanUyum?.duzeltmeler?.filter(
      ({ yon, tur }) => yon === 'azaltan' && types.includes(tur),
    );
    const recorded = filed?.lowered.filter((tur) => types.includes(tur)) ?? [];
    // A typed list without a match is an answer and counts as zero. Only where no list was typed
    // and nothing recorded fits is the question asked.
    if (!typed && !recorded.length) return need('beyan_uyum');
    // Both tell of the same corrections.
    const value = D(Math.max(typed?.length ?? 0, recorded.length));
    return valueOutcome(ctx, row, { value, sources: answerSources(ctx, 'beyan_uyum') });
  };

/** Returns and notifications against each other and against the books. */
export const DECLARATION_EVALUATORS: Evaluators = {
  HB_GECICI_YILLIK(ctx, row) {
    const {
      answers: { beyanUyum },
      beyanname,
      filed,
    } = ctx.input;
    // Filed figures go before typed ones, here and for the annual base, which falls back on the
    // uploaded return last. A base of zero is still a Decimal object and passes the checks for
    // absence; a provisional base of zero is stopped further down because it is the divisor.
    const provisional =
      filed?.geciciMatrah ?? answered(ctx, 'beyan_uyum', beyanUyum?.geciciMatrahMinor)?.value;
    if (!provisional) return need('beyan_uyum');
    const annual =
      filed?.matrah ??
      answered(ctx, 'beyan_uyum', beyanUyum?.yillikMatrahMinor)?.value ??
      beyanname?.matrahIndirimeEsas;
    if (!annual) return need('kv_beyanname');
    if (provisional.lte(0))
      return notComputable('Geçici vergi matrahı sıfır veya negatif olduğu için karşılaştırma yapılmadı.');
    // Positive when the annual base fell below the provisional one: 100 against 80 gives 0.2. That
    // is why excess gets its words the other way round, with lower for the positive side.
    const value = ratioOf(provisional.minus(annual), provisional);
    return valueOutcome(
      ctx,
      row,
      { value, sources: answerSources(ctx, 'beyan_uyum', 'kv_beyanname') },
      { gecici: tl(provisional), yillik: tl(annual) },
      excess(value, 'düşük', 'yüksek'),
    );
  },

  HB_TICARI_KAR(ctx, row) {
    const { beyanname, filed } = ctx.input;
    const base = filed?.donemMatrahi;
    // The commercial result is wanted; the period's tax base stands in only when neither the
    // filing nor the return gives it. The code below tells the two apart by whether declared is
    // the very object held in base.
    const declared = filed?.ticariSonuc ?? (beyanname && beyannameTicariSonuc(beyanname)) ?? base;
    // A return that is there but can't be read must not be asked for again, so it goes on, to end
    // in the not computable outcome once the books are known to be there.
    if (!declared && !beyanname) return need('kv_beyanname');
    const books = requireCurrent(ctx);
    if (isOutcome(books)) return books;
    // After closing entries there is no income statement left, so the profit kept from the closing
    // is used; the text on the table's side then says where it came from.
    const booked = books.income?.profitBeforeTax ?? ctx.input.closedProfit;
    if (!booked) return need('gelir_tablosu');
    if (!declared) return notComputable('Beyannamede ticari kâr veya zarar alanı okunamadı.', 'kv_beyanname');
    // What isn't deductible raises a base above the profit, and the losses of earlier years lower it.
    const isExplained =
      declared === base &&
      !filed?.ticariSonuc &&
      declared.gte(Decimal.max(booked.minus(debit(books, '580').value), ZERO));
    // When only the tax base was at hand, it counts as agreeing if it reaches the profit less the
    // losses on 580, and is at least zero. With a profit of 100 and losses of 30, a base of 75 is
    // explained and gives 0, while 60 is compared as it is and gives 0.4.
    return valueOutcome(
      ctx,
      row,
      {
        value: isExplained ? ZERO : relativeGap(declared, booked),
        sources: answerSources(ctx, 'kv_beyanname'),
      },
      {
        beyan: tl(declared),
        tablo: books.income ? tl(booked) : `${tl(booked)} (590 / 591 bakiyesi ve ayrılan vergi karşılığı)`,
      },
    );
  },

  HB_KKEG_DOKUM: given(requireReturn, ({ kkeg, kkegKalemleri }, ctx, row) => {
    if (!kkeg) return notComputable('Beyannamede KKEG toplamı okunamadı.', 'kv_beyanname');
    if (!kkegKalemleri.length) return notComputable('Beyannamede KKEG dökümü bulunmadı.', 'kv_beyanname');
    const items = sumOf(kkegKalemleri, ({ tutar }) => tutar);
    // The difference counts in either direction, and must exceed the tolerance before the row is
    // graded.
    const value = toMoney(kkeg.minus(items).abs());
    return result(
      row,
      graded(false, value.gt(KKEG_LIST_TOLERANCE.value)),
      { value, sources: answerSources(ctx, 'kv_beyanname') },
      { toplam: tl(kkeg), kalemler: tl(items) },
    );
  }),

  HB_ZARAR_MAHSUP: given(requireReturn, ({ gecmisYilZarariMahsup }, ctx, row) => {
    if (!ctx.cur) return need('mizan');
    // A return without an offset is taken as zero, which can't exceed a debit balance. Only an
    // offset above the losses on 580 and the tolerance counts: 100 booked and 150 offset is
    // graded, 100 booked and 40 offset is not.
    const [value, booked] = [gecmisYilZarariMahsup ?? ZERO, debit(ctx.cur, '580')];
    const sources = [...booked.sources, ...answerSources(ctx, 'kv_beyanname')];
    return result(
      row,
      graded(value.gt(booked.value.plus(KKEG_LIST_TOLERANCE.value)), false),
      { value, sources },
      { mahsup: value.isZero() ? 'yok' : tl(value), kayitli: tl(booked) },
    );
  }),

  HBL_BA: formGap('baToplamMinor', 'defterAlisToplamMinor'),
  HBL_BS: formGap('bsToplamMinor', 'defterSatisToplamMinor'),

  HBL_EBELGE_BEYAN(ctx, row) {
    const sales = answered(ctx, 'beyan_uyum', ctx.input.answers.beyanUyum?.eBelgeSatisToplamMinor);
    if (!sales) return need('beyan_uyum');
    const vat = periodKdv(ctx);
    if (isOutcome(vat)) return vat;
    const base = wholePeriodSum(vat, 'matrahMinor');
    if (lacking(base))
      return notComputable(`Bazı aylarda KDV matrahı girilmemiş (${lacking(base)}).`, 'kdv_beyan');
    if (base.value.lte(0))
      return notComputable('KDV matrahı toplamı sıfır olduğu için karşılaştırma yapılamadı.');
    // Grades the e-document sales against an amount of choice, but words and sources name the VAT
    // base each time. So only the outcome made from the base may be returned; those made from
    // booked sales serve to read whether they are raised.
    const against = (amount: Pick<Amount, 'value'>) =>
      valueOutcome(
        ctx,
        row,
        { value: relativeGap(sales.value, amount.value), sources: sourcesOf(sales, base) },
        { ebelge: tl(sales), matrah: tl(base) },
      );
    // A raised gap is withdrawn when the booked VAT agrees with the declared VAT and the
    // e-documents fit the booked sales. With a base of 100 and e-documents of 150, booked sales of
    // 150 explain the gap. Two sums are tried since e-documents may or may not include exports,
    // and a sum of zero or less explains nothing.
    const [outcome, books] = [against(base), requireIncome(ctx)];
    // Of exports many write e-documents, too.
    return isRaised(outcome) &&
      !isOutcome(books) &&
      isWholeVatBooked(vat, books) &&
      [domesticSales(books), netSales(books)].some(
        (booked) => booked.value.gt(0) && !isRaised(against(booked)),
      )
      ? notComputable(
          'Hesaplanan KDV 391 hesabıyla, e-Belge satışları da satış hesaplarıyla uyumlu; matrah farkı KDV’siz satışlardan gelir.',
        )
      : outcome;
  },

  HBL_EDEFTER(ctx, row) {
    const answer = ctx.input.answers.beyanUyum?.edefterBeratZamaninda;
    if (!answer) return need('beyan_uyum');
    // Not knowing is an answer too: it must be caught here, or the test for hayir below would
    // count it as uploaded on time.
    if (answer === 'bilinmiyor')
      return notComputable(
        'e-Defter berat durumu “Bilinmiyor” olarak işaretlenmiş; durumu öğrenip yanıtlayın.',
        'beyan_uyum',
      );
    const late = answer === 'hayir';
    return flagOutcome(row, late, answerSources(ctx, 'beyan_uyum'), YES_NO_TEXT[answer], {
      yanit: late ? 'hayır, süresinde yüklenmedi' : 'evet, süresinde yüklendi',
    });
  },

  KB_CEK_SATIS: given(requireIncome, (books, ctx, row) => {
    // The ledger's debit turnover goes first, and the typed total is read only where the books
    // can't give the movement.
    const cheques =
      movement(books, '101', 'debitTotal') ??
      answered(ctx, 'banka_pos', ctx.input.answers.bankaPos?.alinanCekToplamMinor);
    if (!cheques) return lacksMovement(books, '101', 'banka_pos');
    // Cheques are written for amounts with VAT, so sales are brought to the same footing; the note
    // tells the reader when VAT had to be left out.
    const { sales, note } = vatInclusiveSales(books);
    return ratioOutcome(
      ctx,
      row,
      cheques,
      sales,
      { cek: tl(cheques), satis: tl(sales), satisNot: note },
      'Satış tutarı sıfır olduğu için oran hesaplanamadı.',
    );
  }),

  KB_TAHSILAT_SATIS(ctx, row) {
    const collected = answered(ctx, 'banka_pos', ctx.input.answers.bankaPos?.ticariTahsilatMinor);
    if (!collected) return need('banka_pos');
    const books = requireIncome(ctx);
    if (isOutcome(books)) return books;
    const { sales, note } = vatInclusiveSales(books);
    if (sales.value.lte(0)) return notComputable('Satış tutarı sıfır olduğu için karşılaştırma yapılamadı.');
    // Signed, unlike relativeGap: sales of 100 with VAT of 20 and 150 collected give 0.25, and 90
    // collected gives -0.25.
    const value = ratioOf(collected.value.minus(sales.value), sales.value);
    // Spreading sales keeps its mark as an estimate, and its note, when VAT could not be added;
    // value and sources are then replaced.
    return valueOutcome(
      ctx,
      row,
      { ...sales, value, sources: sourcesOf(collected, sales) },
      { tahsilat: tl(collected), satis: tl(sales), satisNot: note },
      excess(value),
    );
  },

  KB_CEK_ALIS: given(requireCurrent, (books, ctx, row) => {
    const [cheques, purchases] = [
      movement(books, '103', 'creditTotal'),
      movement(books, '320', 'creditTotal'),
    ];
    // Names one account at a time: 103 if its turnover is absent, whether or not 320 has one, and
    // 320 only when 103 is there.
    if (!cheques || !purchases) return lacksMovement(books, cheques ? '320' : '103');
    return ratioOutcome(
      ctx,
      row,
      cheques,
      purchases,
      { cek: tl(cheques), alis: tl(purchases) },
      'Satıcılara borçlanma toplamı sıfır olduğu için oran hesaplanamadı.',
    );
  }),

  DV_KAR_AZALTAN: correctionCount('kurumlar', 'gelir', 'gecici'),
  DV_KDV_AZALTAN: correctionCount('kdv'),
};
