/*
 * Prepares promissory notes for rediscounting on a valuation day and compares the result with the
 * trial balance. Notes are first split into lines that can be calculated, notes that lack
 * something and notes the rediscount doesn't concern. The caller calculates the amounts from the
 * lines and hands them back as a function, together with the booked balances. Each rediscount
 * account then gets both figures and their difference.
 */
import { daysBetween } from '../../dates/iso-date.ts';
import { combineDiff } from '../../money/combine.ts';
import { type Decimal, ZERO } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import { type Figure, figure, missing, partial } from '../../money/figure.ts';
import { type SourceRef, src } from '../../money/source-ref.ts';
import type { ReeskontHesabi } from '../../vergi/degerleme/rediscount-accounts.ts';
import { type EngineSenet, senetSource, senetTarihteAcikMi } from './notes.ts';

export const SENET_HESAPLARI = {
  alacak: { kisa: '121', uzun: '221' },
  borc: { kisa: '321', uzun: '421' },
} as const;

export const SENET_UZUN_VADE_YIL = defined(
  1,
  'MSUGT: vadesi bir yılı aşan senetler uzun vadeli hesaplarda izlenir.',
  '1994-01-01',
);

/** A receivable's rediscount stands on the credit side, a payable's on the debit side. */
export const SENET_REESKONT_HESAPLARI = defined(
  [
    { hesap: '121', reeskontHesabi: '122', ad: 'Alacak Senetleri Reeskontu', bakiye: 'alacak' },
    { hesap: '221', reeskontHesabi: '222', ad: 'Alacak Senetleri Reeskontu (uzun vadeli)', bakiye: 'alacak' },
    { hesap: '321', reeskontHesabi: '322', ad: 'Borç Senetleri Reeskontu', bakiye: 'borc' },
    { hesap: '421', reeskontHesabi: '422', ad: 'Borç Senetleri Reeskontu (uzun vadeli)', bakiye: 'borc' },
  ],
  'MSUGT Tekdüzen Hesap Planı: 122, 222, 322 ve 422 hesapları.',
  '1994-01-01',
);

interface SetAside {
  senetId: string;
  senetNo: string;
  hesap: ReeskontHesabi;
  neden: string;
}

/**
 * A note that is open on the valuation day lands in exactly one of the three lists; the others are
 * dropped.
 */
export interface RediscountInput {
  satirlar: {
    senetId: string;
    aciklama: string;
    hesap: ReeskontHesabi;
    nominalMinor: number;
    vade: string;
    source: SourceRef;
  }[];
  /** Notes that belong to the rediscount but can't be calculated. */
  eksik: SetAside[];
  /**
   * Notes issued after the day or already due by it. They don't make a figure partial, as those in
   * eksik do.
   */
  disinda: SetAside[];
}

/** The same day of a later year; as text it also orders 29 February rightly. */
const yilEkle = (date: string, years: number) => `${Number(date.slice(0, 4)) + years}${date.slice(4)}`;

export function senetReeskontGirdisi(senetler: readonly EngineSenet[], date: string): RediscountInput {
  const input: RediscountInput = { satirlar: [], eksik: [], disinda: [] };
  const longTermAfter = yilEkle(date, SENET_UZUN_VADE_YIL.value);
  for (const senet of senetler.filter((held) => senetTarihteAcikMi(held, date))) {
    const { id: senetId, senetNo, vade, para } = senet;
    const { kisa, uzun } = SENET_HESAPLARI[senet.yon];
    // Exactly one year is still short term: valued on 2026-12-31, a receivable due 2027-12-31 goes
    // to 121 and one due 2028-01-01 to 221.
    const hesap = vade > longTermAfter ? uzun : kisa;
    const days = daysBetween(date, vade);
    // The short-term account is the default for notes whose due date is unreadable or doesn't
    // matter. A foreign-currency note has a usable date, so it passes its real account.
    const aside = (neden: string, account: ReeskontHesabi = kisa) => ({
      senetId,
      senetNo,
      hesap: account,
      neden,
    });
    // The order of these tests decides the list. A note issued later is set aside before its due
    // date is read, and null is tested before the comparison with 0, which null would pass. A
    // foreign note already due goes to disinda, so no exchange rate is asked for it.
    if (senet.duzenlemeTarihi > date)
      input.disinda.push(aside('Senet değerleme gününden sonra düzenlenmiş; o güne ait değil.'));
    else if (days === null) input.eksik.push(aside('Vade tarihi okunamadı.'));
    else if (days <= 0)
      input.disinda.push(aside('Vadesi değerleme gününde ya da öncesinde dolmuş; reeskont uygulanmaz.'));
    else if (para !== 'TRY')
      input.eksik.push(
        aside(
          `${para} cinsi senedin TL karşılığı için değerleme günü kuru gerekir; kur değerlemesi yapılmadan reeskont hesaplanamaz.`,
          hesap,
        ),
      );
    else
      input.satirlar.push({
        senetId,
        aciklama: `${senetNo} · ${senet.karsiTaraf}`,
        hesap,
        nominalMinor: senet.tutarMinor,
        vade,
        source: senetSource(senet),
      });
  }
  return input;
}

/** Positive on each account's own side; an account without a line is absent. */
export const reeskontBakiyeleri = (leaves: readonly { kod: string; net: Decimal }[]): Map<string, Decimal> =>
  new Map(
    SENET_REESKONT_HESAPLARI.value.flatMap(({ reeskontHesabi, bakiye }) => {
      // Matching by prefix gathers subaccounts such as 122.01 and 122.02. Only leaves may be
      // passed, because a parent account would be counted on top of its children.
      const lines = leaves.filter(({ kod }) => kod.startsWith(reeskontHesabi));
      // Net is debit less credit, so credit-side accounts are subtracted: nets of -300 and -200 on
      // 122 give 500.
      const balance = lines.reduce(
        (total, { net }) => (bakiye === 'alacak' ? total.minus(net) : total.plus(net)),
        ZERO,
      );
      // An account whose lines cancel out stays, with a balance of zero, and so differs from one
      // that is absent.
      return lines.length ? [[reeskontHesabi, balance] as const] : [];
    }),
  );

function fromNotes(
  hesap: ReeskontHesabi,
  { satirlar, eksik }: RediscountInput,
  value: Decimal | null,
): Figure {
  const names = eksik
    .filter((senet) => senet.hesap === hesap)
    .map(({ senetNo }) => `${senetNo} (girdisi hazırlanamadı)`);
  // Tested before the value, so an account without notes says so instead of reporting a failed
  // calculation.
  if (!names.length && !satirlar.some((line) => line.hesap === hesap))
    return missing(
      `${hesap} hesabında reeskonta girecek senet kaydı yok.`,
      [],
      [`${hesap} senetleri`],
      'para',
    );
  const sources = [src('hesap', `senet-${hesap}`, `${hesap} senet portföyü`)];
  // Only null stops here; a Decimal of zero is an object and therefore truthy, so it passes as a
  // real result.
  if (!value)
    return missing(
      'Reeskont senetlerden hesaplanamadı: eksik vade, faiz oranı ya da kur var.',
      sources,
      ['reeskont girdisi'],
      'para',
    );
  // Notes in eksik aren't part of the value, so it is given as partial and names them.
  return names.length ? partial(value, sources, names, 'para') : figure(value, sources, { unit: 'para' });
}

/**
 * Either the booked balances by rediscount account, or the reason why there are none.
 */
type Booked = { bakiyeler: ReadonlyMap<string, Decimal> } | { neden: string };

function fromTrialBalance(account: string, name: string, booked: Booked): Figure {
  if ('neden' in booked)
    return missing(booked.neden || 'Bu dönem için analiz edilmiş mizan yok.', [], ['mizan'], 'para');
  const balance = booked.bakiyeler.get(account);
  return balance
    ? figure(balance, [src('mizan', `senet-mizan-${account}`, name)], { unit: 'para' })
    : missing(`Mizanda ${account} hesabı yok.`, [], [`${account} mizan satırı`], 'para');
}

/**
 * Gives a row for every rediscount account, even one without notes or bookings.
 */
export const senetReeskontKarsilastir = (
  input: RediscountInput,
  computed: (hesap: ReeskontHesabi) => Decimal | null,
  booked: Booked,
) =>
  SENET_REESKONT_HESAPLARI.value.map(({ hesap, reeskontHesabi, ad }) => {
    // The notes' side is looked up by the note account, such as 121, and the trial balance by its
    // rediscount account, 122.
    const [senetten, mizan] = [
      fromNotes(hesap, input, computed(hesap)),
      fromTrialBalance(reeskontHesabi, ad, booked),
    ];
    return {
      reeskontHesabi,
      ad,
      senetten,
      mizan,
      fark: combineDiff(senetten, mizan, 'para', `${reeskontHesabi} farkı`),
    };
  });
