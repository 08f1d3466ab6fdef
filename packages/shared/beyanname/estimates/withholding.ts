import type { ParsedMizanLine } from '../../analiz/tablolar/lines/parsed-mizan.ts';
import { linesUnder } from '../../analiz/tablolar/lines/sums.ts';
import { holdsTurnoversAlone } from '../../analiz/tablolar/lines/turnovers-alone.ts';
import { type Decimal, ZERO } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import { estimated, missing, partial } from '../../money/figure.ts';
import { decimalToMinor } from '../../money/minor.ts';
import { isDeferredTax, taxesNamedIn } from '../../parametre/tax-deadline.ts';
import { formatTRY } from '../../text/display.ts';
import { foldChars } from '../../text/folding.ts';
import { creditMovement, TURET_HESAPLAR, topla, turetYaprakSatirlari } from './accounts.ts';
import {
  doesNotApply,
  type Estimate,
  type EstimatePeriod,
  kapsamNotu,
  lacksSource,
  turetEtiketi,
} from './estimate.ts';
import { beginsWithBalances } from './vat-netting.ts';

/** Matched against folded account names. */
export const TURET_AD_ESLEME = defined(
  {
    /** Stamp duty alone, not "Gelir ve damga vergisi". */
    damga:
      /^(?!.*(stopaj|gelir).*( ve |[-,+&/]).*damga)(?!.*damga.*( ve |[-,+&/]).*(stopaj|gelir|muhtas))(?!.*muh(tas|sgk).*( ve |[,+&/]).*damga).*damga/,
    /** Taxes of one's own, old debts that are paid by instalments, and what else is kept from farmers. */
    baska: /\bk\.?d\.?v|katma deger|gecici|yillik|taksi[dt]|bag[- ]?kur|tescil/,
    /** Besides what a payment's title would say of the withholding return. */
    stopaj:
      /gel(ir|\.) ?v|\bg\.?v\b|ucret|serbest meslek|huzur hakki|kira|kurumlar|\b[gk]vk\b|\be[- ]?ticaret|elektronik ticaret|pazar ?yeri|temettu|kar payi|mustahsil|zirai|ciftci|\byillara|\b(vergi\w* (kesinti|tevkif)|(kesilen|tevkif edilen) vergi)/,
    /** A company's own corporate tax, unless it was withheld from others. */
    kurumlar: /^(?!.*(stopaj|tevkif|kesinti|kesilen)).*kurumlar/,
  },
  '360 hesabının alt hesaplarına uygulamada verilen adlar; yasal bir tanım değildir.',
  '2026-01-01',
);

const ACCOUNT = [TURET_HESAPLAR.value.odenecekVergi];
const credits = (lines: readonly ParsedMizanLine[]) => topla(lines, ACCOUNT, creditMovement);
const isNamed = (name: keyof typeof TURET_AD_ESLEME.value, accountName: string) =>
  TURET_AD_ESLEME.value[name].test(foldChars(accountName));

/** Whether a sub-account of 360 holds income or corporate tax that was withheld, as far as its name tells. */
export const kesilenVergiHesabiMi = (accountName: string): boolean =>
  (isNamed('stopaj', accountName) || taxesNamedIn(accountName).has('muhtasar')) &&
  !isDeferredTax(accountName) &&
  (['baska', 'damga', 'kurumlar'] as const).every((other) => !isNamed(other, accountName));

/** The duty of contracts and other papers has a return of its own (DVK md. 15 and 22). */
const DUTY_OF_PAPERS =
  /sozles|\bszl|kontrat|mukavele|ihale|taahhut|protokol|kefalet|temlik|ipote|teminat|kredi|\bkira|\bbeyan(?!name)|\bdamga(?: vergisi)? beyannamesi|surekli/;
const DUTY_OF_WAGES = /ucret|maas|personel|bordro|isci|muh(?:tas|sgk)|stopaj/;
/** What else is paid to people, and the return's own duty. */
const DUTY_BESIDE_WAGES = /huzur|kidem|ihbar|ikramiye|beyanname/;

/**
 * Tells which sub-accounts of 360 hold the stamp duty alone that is paid with the withheld tax. Beside an account for the
 * duty of wages, one that is only called stamp duty holds another.
 */
export function withheldDutyAmong(accountNames: readonly string[]): (accountName: string) => boolean {
  const isOwn = (name: string, of: RegExp) =>
    isNamed('damga', name) && !DUTY_OF_PAPERS.test(foldChars(name)) && of.test(foldChars(name));
  const isApart = accountNames.some((name) => isOwn(name, DUTY_OF_WAGES));
  return (name) => (isApart ? [DUTY_OF_WAGES, DUTY_BESIDE_WAGES] : [/./]).some((of) => isOwn(name, of));
}

/** An account that is named for the whole return or for both taxes holds its stamp duty, too, unless that has an account of its own. */
export const damgaIcindeMi = (accountNames: readonly string[]): boolean =>
  accountNames.some((name) => /muh(tas|sgk)|damga/.test(foldChars(name)) && !isNamed('damga', name)) &&
  !accountNames.some(withheldDutyAmong(accountNames));

const codeOf = ({ accountCode }: ParsedMizanLine) => accountCode.trim();
const declaredLines = (lines: readonly ParsedMizanLine[]) =>
  linesUnder(turetYaprakSatirlari(lines), ACCOUNT).filter(
    ({ accountName }) => kesilenVergiHesabiMi(accountName) || isNamed('damga', accountName),
  );

/**
 * The lines without what the accounts were credited with when they were opened: the balance with which the books before
 * closed. Null where that isn't known of each account, or the turnovers may lack the opening.
 */
export function acilissizSatirlar(
  lines: readonly ParsedMizanLine[],
  before: readonly ParsedMizanLine[],
): readonly ParsedMizanLine[] | null {
  if (holdsTurnoversAlone(lines, before)) return lines;
  const owed = new Map(
    declaredLines(before).flatMap((line) =>
      line.creditBalance.gt(line.debitBalance)
        ? [[codeOf(line), line.creditBalance.minus(line.debitBalance)]]
        : [],
    ),
  );
  const opened = declaredLines(lines).filter((line) => owed.has(codeOf(line)));
  const holdOpening = opened.every(
    ({ debitTotal, creditTotal, debitBalance, creditBalance }) =>
      debitTotal && creditTotal?.minus(debitTotal).equals(creditBalance.minus(debitBalance)),
  );
  if (!owed.size || opened.length < owed.size || !holdOpening) return null;
  return lines.map((line) => {
    const opening = owed.get(codeOf(line));
    return opening && line.creditTotal?.gte(opening)
      ? { ...line, creditTotal: line.creditTotal.minus(opening) }
      : line;
  });
}

/**
 * A month's lines without the tax that was paid in it: that was withheld in the month before, and only the opening balance
 * can have credited it. Without earlier books this is all that tells.
 */
export function withoutPaidBefore(
  lines: readonly ParsedMizanLine[],
  period: EstimatePeriod,
): readonly ParsedMizanLine[] {
  if (turetEtiketi(period).kapsam !== 'ay' || holdsTurnoversAlone(lines, null)) return lines;
  const declared = new Set(declaredLines(lines).map(codeOf));
  return lines.map((line) => {
    const { debitTotal, creditTotal, debitBalance, creditBalance } = line;
    const left = debitTotal && creditTotal?.minus(debitTotal);
    const isWithin = left?.gte(0) && left.equals(creditBalance.minus(debitBalance));
    return isWithin && declared.has(codeOf(line)) ? { ...line, creditTotal: left } : line;
  });
}

const MOST =
  'Dönem başında ödenecek olan vergi de bu harekettedir: dönemde kesilen vergi en çok bu kadardır. Önceki dönemin mizanını yüklerseniz ayrılır.';

/** Tax was paid that may have been owed when the turnovers began. */
const paysTax = (taxes: readonly ParsedMizanLine[]): boolean =>
  taxes.some((line) => kesilenVergiHesabiMi(line.accountName) && line.debitTotal?.gt(0));

/** The withheld tax that was owed when a period began, by other records than its trial balance. */
export interface OwedBefore {
  amount: Decimal;
  /** The stamp duty that was owed beside it; null where nothing tells it. */
  duty: Decimal | null;
  /** Older debts may have been owed, too. */
  isLeast: boolean;
  /** What was taken off, and who told it. */
  note: string;
}

/** The withholding return that the sub-accounts of 360 suggest. */
export function turetMuhtasar(
  lines: readonly ParsedMizanLine[],
  period: EstimatePeriod,
  withoutOpening = false,
  owedBefore: OwedBefore | null = null,
): Estimate {
  const taxes = linesUnder(turetYaprakSatirlari(lines), ACCOUNT);
  if (!taxes.length) return lacksSource('mizanda 360 Ödenecek Vergi ve Fonlar hesabı yok.');
  const isDuty = withheldDutyAmong(taxes.map(({ accountName }) => accountName));
  const stamp = credits(taxes.filter(({ accountName }) => isDuty(accountName)));
  const withheld = credits(taxes.filter(({ accountName }) => kesilenVergiHesabiMi(accountName)));
  if (!withheld.var) {
    const all = credits(taxes);
    const total = all.okundu ? ` (360 toplam alacak hareketi ${formatTRY(all.tutar)})` : '';
    return doesNotApply(`360 altında alt hesap ayrımı yok; stopaj toplamı hesaplanamaz${total}.`);
  }
  if (!withheld.okundu) return lacksSource('360 alt hesaplarının alacak hareketi mizanda yok.');
  const { label, kapsam } = turetEtiketi(period);
  const holdsOpening = !withoutOpening && beginsWithBalances(turetYaprakSatirlari(lines));
  const known = holdsOpening && owedBefore?.amount.lte(withheld.tutar) ? owedBefore : null;
  const own = withheld.tutar.minus(known?.amount ?? 0);
  const isMost = holdsOpening && !known && kapsam !== 'ay' && paysTax(taxes);
  const amount = (note: string, value = own, kaynaklar = withheld.kaynaklar) =>
    isMost
      ? partial(value, kaynaklar, ['Açılış bakiyeleri'], 'para', `${note} ${MOST}`)
      : estimated(value, kaynaklar, known ? `${note} ${known.note}` : note, 'para');
  // The duty of the wages is declared and paid with their tax.
  const dutyBefore = known ? known.duty : ZERO;
  const duty = stamp.var && stamp.okundu && dutyBefore ? stamp.tutar.minus(dutyBefore) : ZERO;
  const isOfWages = ({ accountName }: ParsedMizanLine) => DUTY_OF_WAGES.test(foldChars(accountName));
  const ofOthers = taxes.some((line) => isDuty(line.accountName) && !isOfWages(line))
    ? ' Damga vergisi hesabında KDV ya da geçici vergi beyannamesinin damga vergisi de varsa ödenecek tutar o kadar azdır: o, kendi beyannamesinin vergisiyle ödenir.'
    : '';
  return {
    durum: 'tamam',
    kind: 'muhtasar',
    periodLabel: label,
    tutarlar: {
      toplamMinor: amount(
        'Gelir vergisi, ücret, serbest meslek ve kira stopajı alt hesaplarının alacak hareketi toplamıdır.',
      ),
      odenecekMinor: duty.gt(0)
        ? amount(
            `Kesilen vergi ile aynı beyannameyle ödenen ${formatTRY(duty)} damga vergisinin toplamıdır; mahsup mizandan bilinmez.${ofOthers}`,
            own.plus(duty),
            [...withheld.kaynaklar, ...stamp.kaynaklar],
          )
        : amount('Kesilen vergi toplamı kadar ödeme varsayıldı; mahsup mizandan bilinmez.'),
      matrahMinor: missing('Ödemelerin toplamı mizandan bilinmez.', [], ['Ödeme tutarları'], 'para'),
    },
    ayrinti: { kapsam, ayrimYok: false, damgaMinor: stamp.var ? decimalToMinor(stamp.tutar) : null },
    notlar: [
      ...kapsamNotu(kapsam),
      ...(withoutOpening || known
        ? []
        : [
            '360’ın alacak hareketi, önceki dönemden gelen açılış bakiyesini de içerebilir; tutar o kadar yüksek görünebilir.',
          ]),
    ],
  };
}
