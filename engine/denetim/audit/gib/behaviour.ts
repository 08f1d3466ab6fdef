/*
 * Weighs declared sales and purchases against staff, premiums, company age and trade code, with
 * one evaluator per scenario key. Each evaluator gathers its inputs first and returns early with
 * an outcome that asks for the answer or says why nothing can be computed. Figures are compared
 * only once the inputs are there, and the toolkit's outcome builders turn the comparison into a
 * level and the values for the text. Where zero premiums or staff would be the divisor, a
 * yes-or-no flag replaces the ratio.
 */
import { D } from '#shared/money/decimal.ts';
import { ageInMonths, answered, answerSources } from '../toolkit/answers.ts';
import { debit, netSales, sourcesOf, yearlySales } from '../toolkit/books.ts';
import { CLOSED_FOR_SALES, given, requireIncome, requireTwoPeriods, ZERO_SALES } from '../toolkit/guards.ts';
import {
  type Evaluators,
  flagOutcome,
  isOutcome,
  levelByRule,
  limitOf,
  NOT_MET,
  need,
  notComputable,
  ratioOutcome,
  result,
  valueOutcome,
} from '../toolkit/outcomes.ts';
import { change, count, growth, tl } from '../toolkit/values.ts';

const WHOLESALE_DIVISION = '46';

/** Whether the business that is declared fits its staff, its age and its purchases. */
export const BEHAVIOUR_EVALUATORS: Evaluators = {
  KSF_SGK_CIRO(ctx, row) {
    const premium = answered(ctx, 'sgk', ctx.input.answers.sgk?.premiumPaidMinor);
    if (!premium) return need('sgk');
    const books = requireIncome(ctx);
    // The toolkit hands back either the books or a finished outcome, so this test must come before
    // netSales touches them.
    if (isOutcome(books)) return books;
    const sales = netSales(books);
    return ratioOutcome(ctx, row, premium, sales, { prim: tl(premium), satis: tl(sales) }, ZERO_SALES);
  },

  KSF_HIZMET_PRIM(ctx, row) {
    const { sgk } = ctx.input.answers;
    const [services, base] = [
      answered(ctx, 'sgk', sgk?.serviceInvoicesMinor),
      answered(ctx, 'sgk', sgk?.premiumBaseMinor),
    ];
    if (!services || !base) return need('sgk');
    const vars = {
      hizmet: tl(services),
      matrah: tl(base),
      calisan: String(sgk?.averageEmployees ?? 'bilinmiyor'),
    };
    // A ratio needs a positive base. Without one the flag below decides: services of 50,000 on a
    // base of 0 are raised, while 0 on 0 is not.
    if (base.value.gt(0)) return ratioOutcome(ctx, row, services, base, vars);
    // The flag does not compare with the limit, but its text shows it, so a limit that cannot be
    // read still ends the evaluation here.
    const limit = limitOf(ctx, row);
    if (isOutcome(limit)) return limit;
    const holds = services.value.gt(0);
    return flagOutcome(row, holds, base.sources, holds ? 'Prim matrahı yokken hizmet faturası' : NOT_MET, {
      ...vars,
      deger: 'tanımsız (prime esas kazanç yok)',
      esik: limit.esik,
    });
  },

  KSF_YAS_HACIM(ctx, row) {
    const founded = ctx.input.answers.profil?.foundedOn;
    if (!founded) return need('profil');
    const books = requireIncome(ctx);
    if (isOutcome(books)) return books;
    // The row carries two thresholds in a fixed order: the age in months comes first and the sales
    // volume second.
    const [age, volume] = [limitOf(ctx, row), limitOf(ctx, row, 1)];
    if (isOutcome(age)) return age;
    if (isOutcome(volume)) return volume;
    // Age is taken at the end of the period and not today, so evaluating an old period again later
    // gives the same age.
    const value = ageInMonths(founded, ctx.input.period.endDate);
    if (!value) return notComputable('Kuruluş tarihi okunamadı.', 'profil');
    const sales = netSales(books);
    // Sales matter only for a company younger than the age limit. With a limit of 24 months, one
    // aged 23 is graded by its sales, while one aged 24 is low whatever it sells.
    const level = value.lt(age.value) ? levelByRule('ust_yuksek', sales.value, volume.value) : 'dusuk';
    return result(
      row,
      level,
      { value, sources: [...answerSources(ctx, 'profil'), ...sales.sources] },
      { yas: count(value), satis: tl(sales), esikYas: age.esik, esikHacim: volume.esik },
    );
  },

  KSF_TOPTAN_ALIMSIZ(ctx, row) {
    const nace = ctx.input.company.naceCode;
    if (!nace) return notComputable('Şirket kartında NACE kodu yok; Veri > Şirketler ekranından ekleyin.');
    const books = requireIncome(ctx);
    if (isOutcome(books)) return books;
    const [sales, cost] = [netSales(books), debit(books, '620', '621', '622', '623')];
    // Codes may be typed with dots or spaces, so everything but digits is dropped before the
    // prefix test: 46.90.01 becomes 469001 and matches.
    const wholesale = nace.replace(/\D/g, '').startsWith(WHOLESALE_DIVISION);
    // All three conditions must hold. A cost of zero or below counts as no cost, and a wholesaler
    // without sales is not raised.
    const holds = wholesale && sales.value.gt(0) && cost.value.lte(0);
    const otherwise = wholesale ? 'Maliyet kaydı var' : 'Toptan ticaret kodu değil';
    return flagOutcome(row, holds, sourcesOf(sales, cost), holds ? 'Maliyetsiz satış' : otherwise, {
      nace,
      satis: tl(sales),
      smm: tl(cost),
    });
  },

  KSF_CALISAN_CIRO(ctx, row) {
    const employees = ctx.input.answers.sgk?.averageEmployees;
    // The type is tested instead of truthiness because zero employees is a valid answer, handled
    // further down.
    if (typeof employees !== 'number') return need('sgk');
    const books = requireIncome(ctx);
    if (isOutcome(books)) return books;
    const [sales, staff] = [
      yearlySales(books, ctx.input.period),
      { value: D(employees), sources: answerSources(ctx, 'sgk') },
    ];
    const vars = { satis: tl(sales), calisan: count(employees) };
    // Sales per employee cannot be formed with no staff. In that case any positive sales raise the
    // flag, and the text says that the ratio is undefined.
    if (employees > 0) return ratioOutcome(ctx, row, sales, staff, vars);
    const limit = limitOf(ctx, row);
    if (isOutcome(limit)) return limit;
    const holds = sales.value.gt(0);
    return flagOutcome(row, holds, sourcesOf(sales, staff), holds ? 'Çalışan yokken satış' : NOT_MET, {
      ...vars,
      deger: 'tanımsız (çalışan yok)',
      esik: limit.esik,
    });
  },

  KSF_HACIM_ARTIS: given(requireTwoPeriods(CLOSED_FOR_SALES), ({ now, before }, ctx, row) => {
    const [sales, earlier] = [netSales(now), netSales(before)];
    // Growth has no value when the earlier sales are zero, which is why the result is tested
    // before it is graded.
    const value = growth(sales.value, earlier.value);
    if (!value) return notComputable('Önceki dönem net satışı sıfır olduğu için değişim hesaplanamadı.');
    // The spread keeps the sources of the current sales while the growth takes the place of their
    // amount.
    return valueOutcome(
      ctx,
      row,
      { ...sales, value },
      { onceki: tl(earlier), cari: tl(sales) },
      change(value),
    );
  }),

  KSF_AYNI_ORTAK(ctx, row) {
    const others = ctx.input.answers.profil?.sameOwnerCompanyCount;
    // Zero other companies is an answer and gets evaluated; only a missing number leads to the
    // request for the profile.
    return typeof others === 'number'
      ? valueOutcome(ctx, row, { value: D(others), sources: answerSources(ctx, 'profil') })
      : need('profil');
  },
};
