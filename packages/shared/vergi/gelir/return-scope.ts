// Which of a resident's income enters his annual return (GVK md. 86/1).
import type { Decimal } from '../../money/decimal.ts';
import { enCok, fark, sifirAlti, topla, toplam } from '../hesap/arithmetic.ts';
import type { VergiHesap } from '../hesap/context.ts';
import { tlMetni } from '../hesap/texts.ts';
import { GV_KODLARI } from '../parameter-codes.ts';
import { isDigerKazanc, isFaaliyetKazanci } from './input.ts';
import { isMesken, type SafiKalem } from './items.ts';
import { asgariUcretMatrahi } from './minimum-wage.ts';

const isWithheld = ({ stopaj }: SafiKalem): boolean => stopaj.greaterThan(0);
const isWage = ({ tur }: SafiKalem): boolean => tur === 'ucret';
const isCapital = ({ tur }: SafiKalem): boolean => tur === 'kira' || tur === 'menkul';

/** The limits look at rents and returns on capital before their expenses, and at gains less the losses of their kind. */
const vergiyeTabi = (kalem: SafiKalem): Decimal | null =>
  isCapital(kalem)
    ? fark(kalem.brut, kalem.istisna)
    : isDigerKazanc(kalem.tur)
      ? kalem.safi
      : sifirAlti(kalem.safi);

/**
 * Unknown on either side gives false, so income stays in the return when a limit cannot be judged.
 * A sum equal to the limit is within it.
 */
const atMost = (amount: Decimal | null, limit: Decimal | null | undefined): boolean =>
  !!amount && !!limit && amount.lessThanOrEqualTo(limit);

/** Whether a wage is no higher than the minimum wage of its months, on which no tax arises (GVK md. 23/18). */
function isMinimumWage(h: VergiHesap, yil: number, kalem: SafiKalem): boolean {
  // Both ends count: months 3 to 5 give 5 − 3 + 1 = 3 entries.
  const months = Array.from({ length: kalem.sonAy - kalem.ilkAy + 1 }, (_, index) => kalem.ilkAy + index);
  return atMost(vergiyeTabi(kalem), toplam(...months.map((month) => asgariUcretMatrahi(h, yil, month))));
}

/**
 * Applies the grounds for leaving income out one after another. `leaveOut` shrinks `declared`, so
 * a later ground sees what the earlier ones left, and the order of the blocks matters.
 */
export function beyanEdilenler(h: VergiHesap, yil: number, kalemler: readonly SafiKalem[]): SafiKalem[] {
  let declared = [...kalemler];
  const leaveOut = (isOut: (kalem: SafiKalem) => boolean, why: string) => {
    const out = declared.filter(isOut);
    if (!out.length) return;
    declared = declared.filter((kalem) => !out.includes(kalem));
    const withheld = topla(out.map(({ stopaj }) => stopaj));
    h.uyari(
      `Yıllık beyannameye girmez: ${out.map(({ ad, brut }) => `${ad} ${tlMetni(brut)}`).join(', ')}. ${why}${withheld.isZero() ? '' : ` Kesilen ${tlMetni(withheld)} stopaj bu yüzden mahsup veya iade edilmez.`}`,
    );
  };

  leaveOut(
    (kalem) =>
      !isFaaliyetKazanci(kalem.tur) && !!kalem.istisna?.greaterThan(0) && !!vergiyeTabi(kalem)?.isZero(),
    'Tutarın tamamı istisna içinde (GVK md. 86/1-a).',
  );

  const wages = declared.filter(isWage);
  // One unknown wage makes the maximum unknown, so none is found and none is spared. Of equal
  // wages the first is taken.
  const highest = wages.find((kalem) => enCok(...wages.map(vergiyeTabi))?.equals(vergiyeTabi(kalem) ?? -1));
  // At most one wage can pass for taxed without withholding: the highest, if the minimum wage of
  // its months covers it.
  const spared = highest && !isWithheld(highest) && isMinimumWage(h, yil, highest) ? highest : null;
  const isTaxed = (kalem: SafiKalem) => isWithheld(kalem) || kalem === spared;
  // The limits are read only when a taxed wage or capital item could use them, so a ledger without
  // them does not spoil other returns. Otherwise both stay undefined and `atMost` says no.
  const [second, fourth] = declared.some((kalem) => isTaxed(kalem) && (isWage(kalem) || isCapital(kalem)))
    ? [
        h.p.sayi(GV_KODLARI.dilim2, 'Gelir vergisi tarifesi 2. dilim üst sınırı')?.value,
        h.p.sayi(GV_KODLARI.dilim4, 'Gelir vergisi tarifesi 4. dilim üst sınırı')?.value,
      ]
    : [];
  if (wages.length && wages.every(isTaxed)) {
    // Counting the highest wage as the first employer's keeps the rest smallest: of 800, 300 and
    // 200, `later` is 1,300 − 800 = 500. A single wage gives zero.
    const all = toplam(...wages.map(vergiyeTabi));
    // The wage earner chooses whom he calls his first employer.
    const later = fark(all, enCok(...wages.map(vergiyeTabi)));
    if (atMost(all, fourth) && atMost(later, second))
      leaveOut(
        isWage,
        wages.length > 1
          ? `Hepsinden vergi kesilmiş, birinciden sonraki işverenlerin ücreti ${tlMetni(second)}, toplamı ${tlMetni(fourth)} sınırını aşmıyor (GVK md. 86/1-b).`
          : `Tek işverenden alınmış, vergisi kesilmiş ve ${tlMetni(fourth)} sınırını aşmıyor (GVK md. 86/1-b).`,
      );
  }
  const unwithheld = declared.filter((kalem) => isWage(kalem) && !isTaxed(kalem));
  if (unwithheld.length)
    h.uyari('Stopajı yazılmayan ücretten vergi kesilmediği kabul edildi; böyle ücret beyan edilir.');

  // The total takes in what stays declared anyway, such as own activity, while only taxed items
  // leave. A lone wage is held to the fourth bracket's limit above and not to this one.
  if (atMost(toplam(...declared.map(vergiyeTabi)), second))
    leaveOut(
      (kalem) => isTaxed(kalem) && (isCapital(kalem) || (isWage(kalem) && wages.length > 1)),
      `Vergisi kesilmiş ve vergiye tabi gelir toplamı ${tlMetni(second)} sınırını aşmıyor (GVK md. 86/1-c).`,
    );

  const isSmall = (kalem: SafiKalem) => isCapital(kalem) && !isWithheld(kalem) && !isMesken(kalem);
  const small = declared.filter(isSmall);
  if (small.length) {
    // `bul` looks first, because `sayi` would record the code as missing and the result as
    // incomplete; a year without this limit gets a warning instead.
    const limit = h.p.bul(GV_KODLARI.tevkifatsizSinir)
      ? h.p.sayi(GV_KODLARI.tevkifatsizSinir, 'Tevkifatsız iratlarda beyan sınırı')?.value
      : null;
    // The group goes or stays whole: two rents of 60 against a limit of 100 both stay.
    if (atMost(topla(small.map(({ brut }) => brut)), limit))
      leaveOut(
        isSmall,
        `Tevkifata ve istisnaya konu olmayan iratların toplamı ${tlMetni(limit)} sınırını aşmıyor (GVK md. 86/1-d).`,
      );
    else if (!limit)
      h.uyari(
        `Tevkifata konu olmayan iratlar beyana dahil edildi: bu yılın beyan sınırı (GVK md. 86/1-d) defterde yok. Toplamları sınırı aşmıyorsa beyan edilmezler; sınırı ${GV_KODLARI.tevkifatsizSinir} koduyla Parametreler'e ekleyin.`,
      );
  }
  return declared;
}
