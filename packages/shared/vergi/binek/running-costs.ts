// Rent, current expenses and vehicle tax. VAT on what can't be deducted can't be deducted either (KDVK md. 30/d).
import { D, ONE, ZERO } from '../../money/decimal.ts';
import { carpim, enAz, fark, toplam } from '../hesap/arithmetic.ts';
import { tlMetni, yuzdeMetni } from '../hesap/texts.ts';
import { kdvOrani, SIFIR_ORAN } from '../kdv/rates.ts';
import { BINEK_KODLARI } from '../parameter-codes.ts';
import { alacak, borc, type JournalEntryDefinition } from '../yevmiye/build.ts';
import { type AracBaglami, type BinekGideri, binekMaddesi, giderVeKkeg, tutar } from './expense.ts';

type Booked = BinekGideri & { madde: JournalEntryDefinition };

/**
 * An expense of zero is left out, so it gets no journal entry either. Rent counts only for a
 * rented car; one that was bought gets a warning instead.
 */
export function yillikGiderler(car: AracBaglami): Booked[] {
  const { h, arac, prefix } = car;
  const rented = arac.edinme === 'kiralama';
  if (!rented && arac.aylikKira.greaterThan(0))
    h.uyari(`${prefix} satın alınan araç için girilen kira dikkate alınmadı.`);
  return [
    ...(rented && arac.aylikKira.greaterThan(0) ? [kira(car)] : []),
    ...(arac.genelGiderler.plus(arac.genelGiderKdv).greaterThan(0) ? [cariGider(car)] : []),
    ...(arac.mtv.greaterThan(0) ? [mtv(car)] : []),
  ];
}

/**
 * Say the rent is 50,000 a month for 12 months with 20% VAT, and the limit 40,000. The total is
 * 720,000, the deductible rent 480,000 and its VAT 96,000, which leaves 144,000: 120,000 of rent
 * above the limit and 24,000 of VAT on it. Without VAT deduction the month costs 60,000, 480,000
 * is deductible and 240,000 is not.
 */
function kira({ h, girdi, donemler, arac, index, prefix }: AracBaglami): Booked {
  const { aylikKira, ayAdedi, kiraKdvOranTuru, kdvMukellefi, kiralamaIstisnasi } = arac;
  const oran = kiraKdvOranTuru ? kdvOrani(h, kiraKdvOranTuru) : SIFIR_ORAN;
  const had = kiralamaIstisnasi
    ? undefined
    : h.p.sayi(BINEK_KODLARI.aylikKiraHaddi, 'Binek otomobil aylık kira haddi');
  const months = D(ayAdedi);
  const kdv = carpim(carpim(aylikKira, oran.value), months);
  const total = toplam(aylikKira.times(months), kdv);
  // Who deducts no VAT has it in his rent.
  const monthly = kdvMukellefi ? aylikKira : toplam(aylikKira, carpim(aylikKira, oran.value));
  // The exemption leaves `had` undefined, unlike a limit that couldn't be read, so only then does
  // the rent skip the comparison.
  const allowed = had === undefined ? monthly : enAz(monthly, had?.value);
  // The limit holds for each month, so it is applied before multiplying by the months.
  const indirilebilir = carpim(allowed, months);
  const deductedVat = kdvMukellefi ? carpim(carpim(allowed, oran.value), months) : ZERO;
  // Taken as the remainder, so that the three parts add up to the total credited to 320.
  const kkeg = fark(total, indirilebilir, deductedVat);
  const limit =
    had === undefined
      ? `${tlMetni(monthly)} (istisna: had uygulanmaz)`
      : `en küçük (${tlMetni(monthly)}; aylık had ${tlMetni(had?.value)})`;
  h.adim(
    `${prefix} indirilebilir kira = ${limit} × ${ayAdedi} ay = ${tlMetni(indirilebilir)}; aşan kısım KDV’siyle birlikte KKEG: ${tlMetni(kkeg)}.`,
  );
  return {
    tur: 'kira',
    indirilebilir,
    kkeg,
    sources: [
      h.girdi(`arac${index + 1}.aylikKira`, `${prefix} aylık kira`, aylikKira),
      had?.source,
      oran.source,
    ],
    madde: binekMaddesi(
      'kira',
      `Kira gideri (${ayAdedi} ayın toplamı)`,
      'Aracın kirası gider yazıldı; haddi aşan kısım ayrıldı.',
      donemler.yearOf(girdi.yil).endDate,
      [
        ...giderVeKkeg(girdi.yevmiye, indirilebilir, kkeg, 'Haddi aşan kira ve KDV’si'),
        borc('191', tutar(deductedVat, 'İndirilecek KDV')),
        alacak('320', tutar(total, 'KDV dahil kira')),
      ],
    ),
  };
}

/**
 * Works with a share, not a limit. With expenses of 100,000, VAT of 20,000 and a share of 70%,
 * 70,000 and 14,000 are deducted and 36,000 isn't. Without VAT deduction the share is taken of
 * 120,000: 84,000 deductible, again 36,000 not.
 */
function cariGider({ h, girdi, donemler, arac, index, prefix }: AracBaglami): Booked {
  const { genelGiderler, genelGiderKdv, kdvMukellefi, kiralamaIstisnasi } = arac;
  // The exemption is a share of 1, so the same steps run and nothing is left over.
  const oran = kiralamaIstisnasi
    ? { value: ONE, source: null }
    : h.p.sayi(BINEK_KODLARI.giderIndirimOrani, 'Binek otomobil cari gider indirim oranı');
  const total = genelGiderler.plus(genelGiderKdv);
  const expense = kdvMukellefi ? genelGiderler : total;
  const indirilebilir = carpim(expense, oran?.value);
  const deductedVat = kdvMukellefi ? carpim(genelGiderKdv, oran?.value) : ZERO;
  const kkeg = fark(total, indirilebilir, deductedVat);
  h.adim(
    `${prefix} indirilebilir cari gider = ${tlMetni(expense)} × ${yuzdeMetni(oran?.value)} = ${tlMetni(indirilebilir)}; kalanı KDV’siyle birlikte KKEG: ${tlMetni(kkeg)}.`,
  );
  return {
    tur: 'cariGider',
    indirilebilir,
    kkeg,
    sources: [
      h.girdi(`arac${index + 1}.genelGiderler`, `${prefix} cari giderler`, genelGiderler),
      oran?.source,
    ],
    madde: binekMaddesi(
      'cari-gider',
      'Cari giderler (yıl toplamı)',
      'Yakıt, bakım ve sigorta gibi giderler indirilebilen ve indirilemeyen kısımlarına ayrıldı.',
      donemler.yearOf(girdi.yil).endDate,
      [
        ...giderVeKkeg(girdi.yevmiye, indirilebilir, kkeg, 'İndirilemeyen cari gider ve KDV’si'),
        borc('191', tutar(deductedVat, 'İndirilecek KDV')),
        alacak('320', tutar(total, 'KDV dahil cari giderler')),
      ],
    ),
  };
}

/**
 * All or nothing: the tax is deductible in full if the car is rented out, and not at all
 * otherwise, even where the business is exempt from the limits but drives the car itself.
 */
function mtv({ h, girdi, donemler, arac, index, prefix }: AracBaglami): Booked {
  const isRentedOut = arac.kiralamaIstisnasi && !arac.kendiCalistirir;
  const [indirilebilir, kkeg] = isRentedOut ? [arac.mtv, ZERO] : [ZERO, arac.mtv];
  if (isRentedOut)
    h.uyari(
      `${prefix} MTV yalnız kiraya verilen araçta gider yazılır (MTVK md. 14): aracı işletme kendi çalıştırıyorsa ${tlMetni(arac.mtv)} KKEG’dir.`,
    );
  // It accrues every January.
  const { startDate, endDate } = donemler.yearOf(girdi.yil);
  h.adim(
    `${prefix} ${tlMetni(arac.mtv)} MTV ${isRentedOut ? 'kiralama işletmesinde gider yazılır' : 'gider yazılamaz'} (MTVK md. 14).`,
  );
  // The entry is dated on the 1 January that falls in the fiscal year: July 2025 to June 2026
  // gives 2026-01-01. A year within one calendar year takes its own first day.
  return {
    tur: 'mtv',
    indirilebilir,
    kkeg,
    sources: [h.girdi(`arac${index + 1}.mtv`, `${prefix} MTV`, arac.mtv)],
    madde: binekMaddesi(
      'mtv',
      'Motorlu taşıtlar vergisi',
      'Aracın yıllık vergisi tahakkuk ettirildi.',
      endDate.startsWith(startDate.slice(0, 4)) ? startDate : `${endDate.slice(0, 4)}-01-01`,
      [
        ...giderVeKkeg(girdi.yevmiye, indirilebilir, kkeg, 'Binek otomobilin MTV’si'),
        alacak('360', tutar(arac.mtv, 'MTV')),
      ],
    ),
  };
}
