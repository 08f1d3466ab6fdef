// What the program's own screens hold of each item, in lira.
import { type RecordedSide, totalOf } from '#engine/kaynak/cross-check.ts';
import type { ModuleId } from '#shared/access/modules.ts';
import { sectionAccess } from '#shared/access/section-access.ts';
import { canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import { bearsInterest } from '#shared/banka/kredi/product.ts';
import { findProductType, paysSellers } from '#shared/banka/kredi/product-types.ts';
import { findeksBalances } from '#shared/banka/limit/findeks.ts';
import { FINDEKS_MAX_AGE_DAYS } from '#shared/banka/limit/thresholds.ts';
import { currentRisk, currentRiskValue } from '#shared/banka/risk/current-risk.ts';
import { entryNet } from '#shared/belge/muavin/entry.ts';
import type { Steps } from '#shared/data/steps.ts';
import { daysBetween, localDateIso } from '#shared/dates/iso-date.ts';
import { covers } from '#shared/kaynak/capraz/codes.ts';
import {
  type CaprazComparisonKey,
  CROSS_CHECK_LOAN_PRODUCTS,
  type CrossCheckCodes,
} from '#shared/kaynak/capraz/items.ts';
import { type Figure, figure, missing, partial } from '#shared/money/figure.ts';
import { bigIntToMinor, minorToDecimal } from '#shared/money/minor.ts';
import { src } from '#shared/money/source-ref.ts';
import { accountBalances } from '#shared/nakit/daily/balances.ts';
import { chequeSummary } from '#shared/nakit/daily/totals.ts';
import { wasOpenCheque } from '#shared/nakit/records/cheques.ts';
import { toEngineBalance, toEngineCheque } from '#shared/nakit/records/engine-records.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import { loadRiskData } from '../../banka/risk/risk-data.ts';
import type { ProductRow } from '../../db/stores/banka/products.ts';
import { type CurrentLedger, currentLedger, guncelTlMuavin } from '../../db/stores/belge/current-ledger.ts';
import { muavinHesapNetleriInSteps } from '../../db/stores/belge/ledger-totals.ts';
import { entriesOfYear } from '../../db/stores/belge/standing-balances.ts';
import { accountsWithoutBalance, latestCashBalances } from '../../db/stores/nakit/account-balances.ts';
import { listCheques } from '../../db/stores/nakit/cheques.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import type { HandlerContext } from '../../router/context.ts';
import { noteNeed } from '../../users/noted-needs.ts';

const LIRA = 'TRY';

interface Scope {
  companyId: string;
  periodId: string;
  asOf: string;
  /** The day up to which the trial balance holds vouchers. */
  ledgerTo: string;
  codes: CrossCheckCodes;
}

/** What the books hold on the accounts of bank loans, whatever the user calls it. */
function isBankLoan(product: Pick<ProductRow, 'cashNoncash' | 'productType'>): boolean {
  const type = findProductType(product.productType);
  return type
    ? CROSS_CHECK_LOAN_PRODUCTS.includes(type.name)
    : bearsInterest(product) && !paysSellers(product);
}

const none = (note: string, name?: string) => missing(note, [], name ? [name] : [], 'para');
const joined = (...notes: (string | false | null | undefined)[]) =>
  notes.filter(Boolean).join(' ') || undefined;

/** Adds up the lira parts; other currencies are named, and make the total partial. */
function inLira(
  parts: readonly { currency: string; figure: Figure }[],
  label: string,
  noun: string,
  nothing: Figure,
): RecordedSide {
  const lira = parts.filter(({ currency }) => currency === LIRA).map((part) => part.figure);
  const foreign = [...new Set(parts.map(({ currency }) => currency))].filter((currency) => currency !== LIRA);
  const total = lira.length ? totalOf(lira, label) : nothing;
  if (!foreign.length) return { figure: total };
  const names = [...(total.missing ?? []), ...foreign.map((currency) => `${currency} ${noun}`)];
  return {
    figure:
      total.value && total.status !== 'tahmini' ? partial(total.value, total.sources, names, 'para') : total,
    note: `${foreign.join(', ')} ${noun} kur çevrimi yapılmadan toplama alınmadı.`,
  };
}

export function* recordedSides(
  { db, user, now }: HandlerContext,
  { companyId, periodId, asOf, ledgerTo, codes }: Scope,
): Steps<Record<CaprazComparisonKey, RecordedSide>> {
  const companyIds = [companyId];
  const { products, installments, payments, limits, labeler } = loadRiskData(db, companyIds, asOf);
  const isLater = (date: string | null) => (date ?? '') > asOf;
  const day = formatDate(asOf);
  /** An amount of a later day agrees with the books or proves nothing. */
  const notOfTheDay = (total: Figure, what: string): Figure =>
    total.value && total.status !== 'tahmini'
      ? partial(total.value, total.sources, [...(total.missing ?? []), `${day} günündeki ${what}`], 'para')
      : total;

  /**
   * A ledger in several files carries the same balance forward in each. What a journal carried into its period bears the days
   * on which it arose.
   */
  function* netsOf(chosen: CurrentLedger, mainAccounts: readonly string[], to: string) {
    const { parti, partiler } = chosen;
    if (partiler.length < 2) {
      const ledger = parti.kaynak === 'yevmiye' ? parti.batch.id : chosen.ledger;
      return yield* muavinHesapNetleriInSteps(db, ledger, mainAccounts, to);
    }
    const question = { companyId, accounts: mainAccounts, until: to, currency: LIRA };
    const current = (yield* currentLedger(db, question)) ?? chosen;
    const days = { ...companyYears(db, companyId).fiscalYearAt(to), endDate: to };
    const nets = new Map<string, { kod: string; netMinor: number; satir: number }>();
    for (const accountPrefix of mainAccounts)
      for (const entry of yield* entriesOfYear(db, current, { companyId, accountPrefix, days })) {
        const kod = entry.accountCode;
        const { netMinor = 0, satir = 0 } = nets.get(kod) ?? {};
        nets.set(kod, { kod, netMinor: netMinor + bigIntToMinor(entryNet(entry)), satir: satir + 1 });
      }
    return [...nets.values()];
  }

  /** Whether the books moved these accounts after the oldest balance, or don't tell. */
  function* movedSince(prefixes: readonly string[], inBank: boolean): Steps<boolean> {
    const days = latestCashBalances(db, { companyIds, to: asOf })
      .filter(({ bankId }) => Boolean(bankId) === inBank)
      .map(({ balanceDate }) => balanceDate);
    const [oldest = asOf] = days.sort();
    if (oldest === asOf) return false;
    const mainAccounts = prefixes.map((prefix) => canonicalCode(prefix).replace(/\..*/, ''));
    const choice = yield* guncelTlMuavin(db, companyId, periodId, mainAccounts);
    if (choice.durum === 'eksik') return true;
    const nets: number[] = [];
    for (const day of [oldest, asOf]) {
      const sums = yield* netsOf(choice, mainAccounts, day);
      nets.push(sums.reduce((sum, { netMinor }) => sum + netMinor, 0));
    }
    return nets[0] !== nets[1];
  }

  function balances(
    inBank: boolean,
    hasMoved: boolean,
    what: string,
    name: string,
    noun: string,
  ): RecordedSide {
    const rows = latestCashBalances(db, { companyIds, to: asOf }).map(toEngineBalance);
    const accounts = accountBalances(rows, asOf, { companyId, labeler }).accounts.filter(
      ({ bankId }) => Boolean(bankId) === inBank,
    );
    const nothing = none(`Bakiye ve Bloke ekranında ${day} tarihine kadar ${what} kaydı yok.`, name);
    const unknown = inBank && accounts.length ? accountsWithoutBalance(db, companyId, rows, asOf) : [];
    const side = inLira(
      [
        ...accounts.map(({ currency, total }) => ({ currency, figure: total })),
        ...unknown.map(({ currency, label }) => ({ currency, figure: none(`${label} bakiyesi yok.`) })),
      ],
      name,
      noun,
      nothing,
    );
    const old = accounts.filter(({ stale }) => stale).length;
    const age =
      old > 0 &&
      `${old} hesabın en yeni bakiye kaydı ${day} tarihinden eski; Bakiye ve Bloke ekranında güncelleyin.`;
    const gap =
      unknown.length > 0 &&
      `Bakiyesi girilmemiş hesaplar: ${unknown.map(({ label }) => label).join(', ')}; Bakiye ve Bloke ekranında girin.`;
    return {
      figure: old || hasMoved ? notOfTheDay(side.figure, 'bakiye') : side.figure,
      note: joined(side.note, gap, age),
    };
  }

  function cheques(wanted: 'alinan' | 'yazilan', screen: string): RecordedSide {
    const open = listCheques(db, { companyIds }).filter((cheque) => wasOpenCheque(cheque, asOf));
    const summary = chequeSummary(
      open.map((cheque) => toEngineCheque({ ...cheque, status: 'portfoy' })),
      { companyId },
    );
    const parts = summary.find(({ direction }) => direction === wanted)?.byCurrency ?? [];
    const side = inLira(
      parts,
      screen,
      'çekler',
      none(`${screen} ekranında ${day} günü portföyde olan TL çek kaydı yok.`, `${screen} portföyü`),
    );
    // Entered since, it may have come since.
    const isUndated = open.some(
      ({ direction, issueDate, createdAt }) =>
        direction === wanted && !issueDate && isLater(localDateIso(new Date(createdAt))),
    );
    return isUndated
      ? {
          figure: notOfTheDay(side.figure, 'çek portföyü'),
          note: joined(
            side.note,
            `Düzenleme tarihi yazılmamış çeklerin ${day} günü portföyde olup olmadığı bilinmiyor.`,
          ),
        }
      : side;
  }

  function loans(): RecordedSide {
    const loans = products.filter((product) => isBankLoan(product) && !isLater(product.usedDate));
    const side = inLira(
      loans.map((product) => ({
        currency: product.currency,
        figure: currentRisk(product, asOf, payments, labeler),
      })),
      'Kayıtlı kredi riski',
      'krediler',
      none('Ürün Bazlı Riskler ekranında TL nakit kredi kaydı yok.', 'Kredi ürünleri'),
    );
    const today = localDateIso(new Date(now));
    const hasChanged = loans.some(({ riskDate, usedDate }) => isLater(riskDate ?? usedDate ?? today));
    const change = hasChanged && `Kredilerin bir bölümünün riski ${day} gününden sonraya ait ya da tarihsiz.`;
    // The books hold a loan until it is paid; the current risk lets go of it at its maturity.
    const hasUnpaid = loans.some((product) =>
      currentRiskValue(product, asOf, payments).expiredBalance?.gt(0),
    );
    const unpaid = hasUnpaid && 'Vadesi geçmiş kredilerin ödenmemiş bakiyesi güncel riske girmez.';
    const since = new Map(
      loans
        .filter(({ repaidOn, repaidPrincipal }) => !repaidPrincipal && (!repaidOn || repaidOn > asOf))
        .map(({ id, riskDate, usedDate }) => [id, riskDate ?? usedDate ?? '']),
    );
    const hasPaidPart = installments.some(({ productId, dueDate, paidMinor }) => {
      const riskDay = since.get(productId);
      return riskDay !== undefined && paidMinor > 0n && dueDate > riskDay;
    });
    const paidPart =
      hasPaidPart &&
      'Tutarı taksitleriyle tutmayan kredilerde ödenen taksitler güncel riski azaltmaz; ürünün riskini bankanın bildirdiği kalan anaparayla güncelleyin.';
    const named = loans.map(({ productType }) => findProductType(productType)?.name ?? productType);
    const kinds = `Kayıtlı taraf ${[...new Set([...CROSS_CHECK_LOAN_PRODUCTS, ...named])].join(', ')} ürünlerinin güncel riskidir; kısa / uzun vade ayrımı kayıtlarda tutulmaz.`;
    return {
      figure: hasChanged || hasUnpaid || hasPaidPart ? notOfTheDay(side.figure, 'kredi riski') : side.figure,
      note: joined(side.note, change, unpaid, paidPart, kinds),
    };
  }

  function findeks(): RecordedSide {
    const { banks } = findeksBalances(limits, companyId, LIRA, labeler);
    const risks = banks.map(({ cash }) => cash.risk);
    const name = 'Findeks nakit riski';
    const total = risks.length
      ? totalOf(risks, name)
      : none('Limit ve Findeks ekranında TL limit kaydı yok.', name);
    const isLate = limits.some(({ currency, reportDate }) => currency === LIRA && isLater(reportDate));
    const isOld = banks.some(({ reportDates }) =>
      reportDates.some((date) => (daysBetween(date, asOf) ?? 0) > FINDEKS_MAX_AGE_DAYS.value),
    );
    return {
      figure: isLate || isOld ? notOfTheDay(total, 'Findeks raporu') : total,
      holdsMore: true,
      note: joined(
        isLate && `Findeks raporu ${day} gününden sonraya ait.`,
        isOld && `Findeks raporu ${day} günü için eski.`,
        'Findeks nakit riski kredi kartı, DBS ve diğer nakit riskleri de içerir; muhasebedeki banka kredileri hesaplarıyla birebir aynı olmayabilir.',
      ),
    };
  }

  function* ledger(prefixes: readonly string[], sign: 1 | -1): Steps<RecordedSide> {
    const { reason } = sectionAccess(user, 'analiz');
    if (reason) return { figure: none(reason) };
    const wanted = prefixes.map(canonicalCode);
    // An uploaded ledger may part its codes by other marks than dots.
    const mainAccounts = wanted.map((prefix) => prefix.replace(/\..*/, ''));
    const choice = yield* guncelTlMuavin(db, companyId, periodId, mainAccounts);
    if (choice.durum === 'eksik') return { figure: none(choice.neden) };
    const { parti, kapsam } = choice;
    const { fileName, batch } = parti;
    const nets = yield* netsOf(choice, mainAccounts, ledgerTo);
    const accounts = nets.filter(({ kod }) => wanted.some((prefix) => covers(prefix, canonicalCode(kod))));
    const [count, list] = [accounts.reduce((sum, { satir }) => sum + satir, 0), prefixes.join(', ')];
    const amount = minorToDecimal(accounts.reduce((sum, { netMinor }) => sum + sign * netMinor, 0));
    const source = src('kayit', batch.id, `Muavin yüklemesi: ${fileName}`, {
      amount,
      table: 'ledger_batches',
      ...(kapsam && { date: kapsam.to }),
    });
    return {
      figure: count
        ? figure(amount, [source], {
            unit: 'para',
            note: `Muavin yüklemesindeki ${formatInteger(count)} hareketin (${list}) ${ledgerTo} tarihine kadarki net bakiyesi.`,
          })
        : none(
            `Muavin yüklemesinde ${ledgerTo} tarihine kadar ${list} hesap kodlu hareket bulunamadı.`,
            `${list} muavin hareketi`,
          ),
      note: joined(
        // Both sides are the same vouchers.
        parti.kaynak === 'yevmiye' &&
          'Muavin aynı programın yevmiyesinden türetildiği için bu satır bağımsız bir karşılaştırma değildir.',
        kapsam &&
          `Muavin ${formatDate(kapsam.from)} – ${formatDate(kapsam.to)} hareketlerini kapsar; devir satırı yoksa açılış bakiyesi eksik kalır.`,
      ),
    };
  }

  function within(module: ModuleId, read: () => RecordedSide): RecordedSide {
    const { reason } = sectionAccess(user, module);
    if (reason) return { figure: none(reason) };
    const side = read();
    if (side.figure.value !== null) noteNeed(module);
    return side;
  }

  const bankMoved = yield* movedSince(codes.bank, true);
  const cashMoved = yield* movedSince(codes.cash, false);
  return {
    bank: within('nakit', () =>
      balances(true, bankMoved, 'TL banka bakiyesi', 'Banka bakiyesi', 'hesapları'),
    ),
    cash: within('nakit', () =>
      balances(false, cashMoved, 'banka dışı (kasa) TL bakiye', 'Kasa bakiyesi', 'bakiyeleri'),
    ),
    chequesReceived: within('nakit', () => cheques('alinan', 'Alınan Çekler')),
    chequesIssued: within('nakit', () => cheques('yazilan', 'Yazılan Çekler')),
    loansTotal: within('banka', loans),
    loansFindeks: within('banka', findeks),
    receivables: yield* ledger(codes.receivables, 1),
    payables: yield* ledger(codes.payables, -1),
  };
}
