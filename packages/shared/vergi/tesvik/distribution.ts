// A period's earnings, shared out among the certificates in their order.
import { D, Decimal, toMoney, ZERO } from '../../money/decimal.ts';
import { sifirAlti, topla } from '../hesap/arithmetic.ts';
import type { VergiHesap } from '../hesap/context.ts';
import type { InLira } from '../hesap/inputs.ts';
import { tlMetni } from '../hesap/texts.ts';
import type { IndirimliKvInput } from '../indirimli-kv-input.ts';
import type { OranDilimi, OzelKazanc } from '../kurumlar/slices.ts';
import {
  type EndOfUse,
  endedIn,
  notOperating,
  operationStart,
  otherIncomeSince,
  transferDoubt,
} from './certificate-life.ts';
import { type Lapse, lapseWarnings, lostIn, unusedWarning } from './lapse.ts';
import {
  DIGER_KAZANC_KAPALI,
  digerKazancaAcik,
  digerKazancSiniri,
  digerSirasi,
  ESKI_BELGEDE_DIGER_KAZANC,
  FINANS_DISINDA,
  ilkYilBilinmiyor,
  type KazancDilimi,
  type KullanimKurallari,
  kullanim,
  kullanimKurallari,
  kullanimSuresi,
  okuyucu,
  SURUYORSA_ISARETLEYIN,
  sonrakiHarcama,
  tevsiKazanci,
  YID_NOTU,
  ZARARSIZ_TOPLAM,
} from './limits.ts';
import { eksikRejimTarihi, type Rejim, type RejimGirdisi, rejimiTuret } from './regime.ts';
import { DEGERLEMESIZ, type Degerleme, degerlenmis } from './revaluation.ts';
import type { SureDurumu } from './use-capping.ts';

type Input = InLira<IndirimliKvInput>;
export type Kaynak = 'yatirim' | 'diger';
type BySource<Value = Decimal> = Record<Kaynak, Value>;

const SOURCES: readonly Kaynak[] = ['yatirim', 'diger'];
const SOURCE_NAMES: BySource<string> = { yatirim: 'yatırım kazancı', diger: 'diğer faaliyet kazancı' };
const NONE: BySource = { yatirim: ZERO, diger: ZERO };
/** A certificate as the program knows it, with what the calculation says of it. */
export interface IndirimliKvBelgesi {
  girdi: Input['belgeler'][number];
  no: string;
  durum: string;
  havuz: Decimal | null;
  havuzTuru: 'hak_edilen' | 'planlanan' | null;
  /** Why the contribution may be another. */
  suphe?: string | undefined;
  /** Why a higher rate may use more of it. */
  oranSuphesi?: string | null;
  /** Of the whole investment; without an amount on the certificate, what is earned stands in. */
  toplamKatki?: Decimal | null;
  /** Spent for the tax reduction after the period. */
  sonrakiHarcama?: Decimal;
  /** What earlier years left unused. */
  yanan?: Lapse;
  degerleme?: Degerleme;
  /** By its records the investment still goes on in the year. */
  suruyor?: boolean;
  /** The day on which it ended, in a quarter before the period's last. */
  yilIcindeBitti?: string | null;
  sonKullanim?: EndOfUse | null;
  /** What goes with a use and isn't in its amount. */
  kullanimNotlari?: readonly string[];
  /** The share of the contribution that other income may use, as an old certificate has it. */
  digerPay?: string | null;
  vergiIndirimOrani: Decimal;
  /** Of the earlier years' use, what was used before the ledger began by earnings that nobody has told. */
  defterOncesi?: Decimal;
  /** The contribution used in earlier years, and in this year's earlier quarters. */
  oncekiYillar: BySource;
  zincir: BySource;
  /** The year in which the right could first be used. */
  ilkKullanimYili: number | null;
  /** The one before which nobody can have had it. */
  enErkenYil?: number;
  rejim: RejimGirdisi;
}

export type IndirimliKvGirdisi = Omit<Input, 'belgeler'> & {
  belgeler: readonly IndirimliKvBelgesi[];
  /** The company's certificates that were left out and have contribution left. */
  disaridaKalan?: readonly string[];
  /** The period's last day, and the one whose legal values hold. */
  donemSonu: string;
  degerGunu: string;
};

export interface BelgeHesabi {
  belge: IndirimliKvBelgesi;
  rejim: Rejim;
  sure: SureDurumu;
  /** Why the certificate takes no part. */
  neden: string | null;
  /** The general rate less the reduced one; production and exports have others. */
  fark: Decimal;
  /** What is left of the contribution, and of the part that other income may use. */
  kalan: Decimal;
  digerSiniri: Decimal;
  digerAcik: boolean;
  /** Why other income may have a right to the reduced rate that it doesn't get. */
  digerSuphesi: string | undefined;
  /** The investment has earnings of its own in the period; not known where nobody wrote when it began to operate. */
  isletmede: boolean | null;
  /** Earnings that the user assigned. */
  acik: BySource<Decimal | null>;
  kazanc: BySource;
  kullanim: BySource;
  /** The earnings by their rates, and how much of them got the reduced one. */
  dilimler: BySource<MatrahPayi[]>;
  indirimliMatrah: Decimal;
  kullanilamayan: Decimal;
  yanan: Decimal;
  /** What revaluation has added to the contribution, this year's with it. */
  artis: Decimal;
  sinirlar: string[];
  /** Why the tax that it saves may be another. */
  supheler: string[];
  /** An old certificate's spending holds back its use of other income. */
  harcamaSiniri: boolean;
}

/** Earnings of the base with their own rate. */
export interface MatrahPayi extends KazancDilimi {
  kazanc: OzelKazanc | null;
}

export const toplamOf = ({ yatirim, diger }: BySource): Decimal => yatirim.plus(diger);

/** A certificate before any earnings; what stops the whole calculation goes to `engeller`. */
export function belgeHesabi(
  h: VergiHesap,
  { yil, kurumTuru, donemSonu }: Pick<IndirimliKvGirdisi, 'yil' | 'kurumTuru' | 'donemSonu'>,
  belge: IndirimliKvBelgesi,
  genel: Decimal,
  engeller: string[],
): BelgeHesabi {
  const { girdi, no, havuz, oncekiYillar, degerleme = DEGERLEMESIZ } = belge;
  const yatirimDonemi = girdi.yatirimDonemi && !degerleme.tamamlandi;
  const rejim = rejimiTuret(belge.rejim);
  const neden = excludedBecause(belge, { yil, kurumTuru, donemSonu });
  const sinirlar = [...rejim.notlar];
  const kurallar = neden
    ? null
    : kullanimKurallari(okuyucu(h), rejim.yeniRejim ?? false, rejim.karar === '9903', belge.digerPay);
  if (!neden && rejim.yeniRejim === null)
    engeller.push(`${no} belgesinin rejimi belirlenemedi: ${eksikRejimTarihi(belge.rejim)} Bu tarihi girin.`);
  if (!neden && !kurallar) engeller.push(`${no} belgesinin kullanım sınırları Parametreler defterinde yok.`);

  const sure = kullanimSuresi(
    yil,
    girdi.ilkDonemYili ?? belge.ilkKullanimYili,
    toplamOf(oncekiYillar),
    kurallar?.azamiDonem ?? null,
    belge.enErkenYil,
  );
  if (sure.risk === 'bilinmiyor')
    sinirlar.push('Hakkın kullanılabileceği ilk dönem bilinmediği için süre sınırı denetlenemedi.');
  if (sure.risk === 'yaklasiyor')
    sinirlar.push(`Kullanım süresinin bitmesine ${sure.kalanDonem} dönem kaldı.`);
  if (!neden && girdi.yatirimDonemi && degerleme.tamamlandi)
    h.uyari(`${no}: yatırım önceki bir yılda tamamlandığı için sürüyor sayılmadı.`);
  const transfer = neden ? undefined : transferDoubt(belge.sonKullanim, donemSonu);
  if (transfer) sinirlar.push(transfer);

  const lost = rejim.yeniRejim ? lostIn(belge.yanan) : ZERO;
  if (!neden)
    for (const text of [
      ...(rejim.yeniRejim ? lapseWarnings(no, belge.yanan) : []),
      ...sonrakiHarcama(no, belge.sonrakiHarcama),
      ...(transfer ? [`${no}: ${transfer}`] : []),
    ])
      h.uyari(text);
  let raised = degerleme.onceki;
  let left = sifirAlti((havuz ?? ZERO).plus(degerleme.onceki).minus(toplamOf(oncekiYillar)).minus(lost));
  if (!neden && !yatirimDonemi) {
    const { artis, adim, notlar } = degerlenmis(
      left,
      degerleme,
      yil,
      girdi.yenidenDegerlemeOrani ? D(girdi.yenidenDegerlemeOrani) : null,
    );
    if (adim) h.adim(`${no}: ${adim}`);
    for (const note of notlar) h.uyari(`${no}: ${note}`);
    left = left.plus(artis);
    raised = raised.plus(artis);
  } else if (girdi.yenidenDegerlemeOrani) sinirlar.push('Yatırım sürdüğü için katkı yeniden değerlenmedi.');

  const idle = notOperating(belge.rejim, donemSonu);
  if (!neden && idle) h.uyari(`${no}: ${idle}`);
  if (!neden) for (const note of belge.kullanimNotlari ?? []) h.uyari(note);

  const expired = sure.risk === 'doldu';
  if (expired) sinirlar.push('Kullanım süresi doldu; kalan katkı kullanılamaz.');
  const sira = kurallar && digerSirasi(kurallar, sure.sira, yil, belge.enErkenYil);
  const otherRules = kurallar && digerKazancaAcik(kurallar, yatirimDonemi, sira) ? kurallar : null;
  if (otherRules?.digerOrani.isZero()) sinirlar.push(ESKI_BELGEDE_DIGER_KAZANC);
  return {
    belge,
    rejim,
    sure,
    neden,
    fark: genel.times(belge.vergiIndirimOrani),
    kalan: expired ? ZERO : left,
    digerSiniri: otherRules
      ? digerKazancSiniri(belge.toplamKatki ?? havuz ?? ZERO, otherRules, oncekiYillar.diger)
      : ZERO,
    digerAcik: otherRules !== null,
    digerSuphesi: otherRules?.digerOrani.isZero()
      ? ESKI_BELGEDE_DIGER_KAZANC
      : kurallar && !otherRules
        ? closedInDoubt(belge, kurallar, sira)
        : undefined,
    isletmede: idle ? false : operationStart(belge.rejim) || belge.rejim.tamamlamaTarihi ? true : null,
    acik: {
      yatirim: idle ? ZERO : (girdi.yatirimKazanci ?? tevsiKazanci(h, girdi.tevsi, `${no}: `)),
      diger: girdi.digerKazanci,
    },
    kazanc: { ...NONE },
    kullanim: { ...NONE },
    dilimler: { yatirim: [], diger: [] },
    indirimliMatrah: ZERO,
    kullanilamayan: ZERO,
    yanan: lost.plus(expired ? left : ZERO),
    artis: raised,
    sinirlar,
    supheler: [belge.suphe, transfer].flatMap((text) => (text ? `${no}: ${text}` : [])),
    harcamaSiniri: false,
  };
}

/** Whether only something that nobody entered keeps other income out. */
function closedInDoubt(
  { suruyor, digerPay }: IndirimliKvBelgesi,
  kurallar: KullanimKurallari,
  sira: number | null,
): string | undefined {
  if (kurallar.digerDonemi !== null) return sira === null ? ilkYilBilinmiyor(kurallar) : undefined;
  return suruyor && Number(digerPay ?? 1) > 0 ? SURUYORSA_ISARETLEYIN : undefined;
}

function excludedBecause(
  { durum, havuz, rejim, sonKullanim }: IndirimliKvBelgesi,
  { yil, kurumTuru, donemSonu }: Pick<IndirimliKvGirdisi, 'yil' | 'kurumTuru' | 'donemSonu'>,
): string | null {
  if (kurumTuru === 'finans') return FINANS_DISINDA;
  const end = endedIn(sonKullanim, yil);
  if (end) return end.message.replace(/\.$/, '');
  if (durum !== 'aktif' && durum !== 'tamamlandi') return 'Belge iptal edilmiş ya da arşivde';
  if (!havuz) return 'Yatırıma katkı tutarı bilinmiyor';
  const start = rejim.yatirimBaslangicTarihi ?? rejim.basvuruTarihi ?? rejim.belgeTarihi;
  return start && start > donemSonu ? 'Yatırım bu dönemden sonra başlıyor' : null;
}

/** Whether the entered earnings can carry what the certificates claim. */
export function ortakTavan(
  belgeler: readonly BelgeHesabi[],
  { donemKazanci }: IndirimliKvGirdisi,
  engeller: string[],
) {
  const exceeded = SOURCES.filter((source) => donemKazanci[source]?.lessThan(assigned(belgeler, source)));
  for (const source of exceeded)
    engeller.push(
      `Belgelere yazılan ${SOURCE_NAMES[source]} dönemin toplamını aşıyor.${source === 'yatirim' ? ` ${ZARARSIZ_TOPLAM}` : ''}`,
    );
  if (donemKazanci.yatirim || donemKazanci.diger) {
    const unverified = SOURCES.some(
      (source) => !donemKazanci[source] && !assigned(belgeler, source).isZero(),
    );
    return exceeded.length ? 'asildi' : unverified ? 'eksik' : 'uygun';
  }
  for (const { belge, acik } of belgeler)
    if (!acik.yatirim && !acik.diger)
      engeller.push(
        `${belge.no} belgesine dağıtılacak kazanç yok; dönem kazancını ya da belgenin kazancını girin.`,
      );
  return 'eksik';
}

const assigned = (belgeler: readonly BelgeHesabi[], source: Kaynak) =>
  topla(belgeler.flatMap(({ acik }) => acik[source] ?? []));

/**
 * Assigned earnings go first; of the rest each certificate takes as much as it can use. `matrah` is the whole base by
 * its rates, which all certificates together never exceed. Nobody knows in which slice an investment's earnings lie: the
 * lowest rate is taken first, so that no more contribution is used than there may be.
 */
export function dagit(
  belgeler: readonly BelgeHesabi[],
  { donemKazanci }: IndirimliKvGirdisi,
  matrah: readonly Pick<OranDilimi, 'kazanc' | 'oran' | 'tutar'>[],
): void {
  const byRate = matrah
    .map(({ kazanc, oran, tutar }) => ({ kazanc, oran, kalan: tutar }))
    .sort((a, b) => a.oran.comparedTo(b.oran));
  const slicesOf: BySource<typeof byRate> = { yatirim: byRate, diger: byRate.toReversed() };
  const baseLeft = () => topla(byRate.map(({ kalan }) => kalan));

  /** Earnings up to an amount; only what `cap` lets them use is gone from the base. */
  const take = (
    { belge }: BelgeHesabi,
    source: Kaynak,
    amount: Decimal,
    cap: Decimal | null,
    whole: boolean,
  ) => {
    let [left, capLeft] = [amount, cap];
    const parts: MatrahPayi[] = [];
    for (const slice of slicesOf[source]) {
      const fark = slice.oran.times(belge.vergiIndirimOrani);
      const offered = Decimal.min(left, slice.kalan);
      const usable = !capLeft
        ? offered
        : fark.greaterThan(0)
          ? Decimal.min(offered, sifirAlti(capLeft).dividedBy(fark).toDecimalPlaces(2, Decimal.ROUND_UP))
          : ZERO;
      const tutar = whole ? offered : usable;
      if (tutar.greaterThan(0)) parts.push({ kazanc: slice.kazanc, tutar, fark });
      slice.kalan = slice.kalan.minus(usable);
      left = left.minus(tutar);
      capLeft = capLeft === null ? null : capLeft.minus(usable.times(fark));
    }
    return parts;
  };

  const give = (hesap: BelgeHesabi, source: Kaynak, offered: Decimal, isAssigned: boolean): Decimal => {
    if (source === 'diger' && offered.greaterThan(0) && !hesap.digerAcik)
      hesap.sinirlar.push(DIGER_KAZANC_KAPALI);
    const cap = source === 'diger' ? Decimal.min(hesap.kalan, hesap.digerSiniri) : hesap.kalan;
    const before = baseLeft();
    const parts = take(hesap, source, offered, cap, isAssigned);
    const kazanc = topla(parts.map(({ tutar }) => tutar));
    if (kazanc.lessThan(offered) && kazanc.equals(before))
      hesap.sinirlar.push(`İndirimli orana giren ${SOURCE_NAMES[source]} matrahla sınırlandı.`);
    const use = kullanim(parts, hesap.kalan, source === 'diger' ? hesap.digerSiniri : undefined);
    if (isAssigned && use.sinir) {
      hesap.sinirlar.push(
        use.sinir === 'kalan_katki'
          ? 'Kullanım kalan katkıyla sınırlandı.'
          : 'Diğer faaliyet kazancındaki kullanım kendi sınırına ulaştı.',
      );
      hesap.kullanilamayan = hesap.kullanilamayan.plus(use.kullanilamayan);
    }
    const leavesEarnings = use.kullanilamayan.greaterThan(0) || kazanc.lessThan(Decimal.min(offered, before));
    const isEarnedLess = hesap.kalan.lessThan(hesap.digerSiniri) && hesap.rejim.yeniRejim === false;
    if (source === 'diger' && leavesEarnings) hesap.harcamaSiniri = isEarnedLess;
    hesap.kazanc[source] = kazanc;
    hesap.dilimler[source] = parts;
    hesap.kullanim[source] = use.kullanilan;
    hesap.indirimliMatrah = hesap.indirimliMatrah.plus(use.matrah);
    hesap.kalan = hesap.kalan.minus(use.kullanilan);
    return kazanc;
  };
  for (const source of SOURCES)
    for (const hesap of belgeler) {
      const own = hesap.acik[source];
      if (own) give(hesap, source, own, true);
    }
  const free: BySource = { ...NONE };
  // An investment that is known to operate has the earnings before one that may still be under way.
  const inTurn: BySource<readonly BelgeHesabi[]> = {
    yatirim: belgeler.toSorted((a, b) => Number(b.isletmede === true) - Number(a.isletmede === true)),
    diger: belgeler,
  };
  for (const source of SOURCES) {
    free[source] = sifirAlti((donemKazanci[source] ?? ZERO).minus(assigned(belgeler, source)));
    for (const hesap of inTurn[source])
      if (!hesap.acik[source]) free[source] = free[source].minus(give(hesap, source, free[source], false));
  }
  // What none of them could take was cut off by the limit of the last one that was open to it.
  for (const source of SOURCES) {
    const cut = Decimal.min(free[source], baseLeft());
    const last = belgeler.findLast(
      ({ belge, acik, fark, digerAcik, digerSiniri }) =>
        !acik[source] &&
        fark.greaterThan(0) &&
        (source === 'yatirim' || (digerAcik && digerSiniri.plus(belge.oncekiYillar.diger).greaterThan(0))),
    );
    if (!last || cut.lessThanOrEqualTo(0)) continue;
    const missed = topla(take(last, source, cut, null, true).map(({ tutar, fark }) => tutar.times(fark)));
    last.kullanilamayan = last.kullanilamayan.plus(toMoney(missed));
    last.sinirlar.push(
      `${tlMetni(cut)} ${SOURCE_NAMES[source]} katkı sınırı nedeniyle indirimli orana girmedi.`,
    );
  }
}

/** What the reduced rate saves of a lira of the investment's earnings. */
function savedShare({ fark, dilimler: { yatirim } }: BelgeHesabi): Decimal {
  const earnings = topla(yatirim.map(({ tutar }) => tutar));
  return earnings.isZero()
    ? fark
    : topla(yatirim.map((part) => part.tutar.times(part.fark))).dividedBy(earnings);
}

/** What only the user can tell of the earnings and of the investment. */
export function belirsizlikler(
  belgeler: readonly BelgeHesabi[],
  { kurumTuru }: Pick<IndirimliKvGirdisi, 'kurumTuru'>,
  matrah: readonly unknown[],
): string[] {
  const uses = belgeler.some(({ kullanim }) => toplamOf(kullanim).greaterThan(0));
  return [
    ...(kurumTuru === 'yidKoi' && belgeler.length ? [YID_NOTU] : []),
    ...(uses && matrah.length > 1
      ? [
          'Matrahta oranı farklı kazançlar var; yatırım kazancının hangisinde olduğu bilinmediği için önce oranı en düşük olandan sayıldı (KVK md. 32/7 ve 8).',
        ]
      : []),
    ...(belgeler.length > 1 ? belgeler : [])
      .filter(
        ({ isletmede, acik, kullanim }) => isletmede === null && !acik.yatirim && !kullanim.yatirim.isZero(),
      )
      .map(
        ({ belge }) =>
          `${belge.no}: yatırımın işletmeye geçtiği tarih yazmıyor. Henüz işletmede değilse dağıtılan yatırım kazancı onun değildir ve bu kazançta katkısı kullanılamaz (KVK md. 32/A-1); tarihi Katkı Kullanım Defteri ekranında, belgenin indirimli vergi bilgilerine yazın.`,
      ),
  ];
}

/**
 * Earnings of which nobody has said whether they are the investments' own, where a certificate could be used for them.
 * Those of an investment that operates may also stand among the other income, of which less gets the reduced rate.
 */
export function kaynagiYazilmayan(
  belgeler: readonly BelgeHesabi[],
  { donemKazanci }: Pick<IndirimliKvGirdisi, 'donemKazanci'>,
  matrah: Decimal,
): string[] {
  const told = SOURCES.map((source) => donemKazanci[source] ?? assigned(belgeler, source));
  const kullanilmayan: BySource = {
    yatirim: matrah.minus(topla(belgeler.map(({ indirimliMatrah }) => indirimliMatrah))),
    diger: matrah.minus(topla(told)),
  };
  const couldUse: BySource<(hesap: BelgeHesabi) => boolean> = {
    yatirim: ({ isletmede }) => isletmede === true,
    diger: ({ digerSiniri, digerSuphesi }) => digerSiniri.greaterThan(0) || digerSuphesi !== undefined,
  };
  const isUntold = (source: Kaynak) =>
    // Rounding leaves some kuruş.
    kullanilmayan[source].greaterThan(1) &&
    !donemKazanci[source] &&
    belgeler.every(({ acik }) => !acik[source]) &&
    belgeler.some((hesap) => hesap.kalan.greaterThan(0) && couldUse[source](hesap));
  return SOURCES.filter(isUntold).map(
    (source) =>
      `Matrahın ${tlMetni(kullanilmayan[source])} kadarında katkı kullanılmadı: dönemin ${SOURCE_NAMES[source]} yazılmadı. Varsa yazın, vergi düşer; yoksa 0 yazın.${source === 'yatirim' ? ' Tevside ayrı izlenemiyorsa belgenin “Tevsi yatırımı” bölümünü doldurun (KVK md. 32/A-4).' : ''}`,
  );
}

/** What other income may have a right to. */
export const digerKazancSupheleri = (
  belgeler: readonly BelgeHesabi[],
  { donemKazanci }: Pick<IndirimliKvGirdisi, 'donemKazanci'>,
): string[] =>
  belgeler
    .filter(({ acik, kalan }) => kalan.greaterThan(0) && (acik.diger ?? donemKazanci.diger)?.greaterThan(0))
    .flatMap(({ belge, digerSuphesi }) => (digerSuphesi ? [`${belge.no}: ${digerSuphesi}`] : []));

/** What an old certificate uses of other income that may have been earned after the investment's end. */
export const bittiktenSonrakiKazanc = (
  belgeler: readonly BelgeHesabi[],
  { donemKazanci }: Pick<IndirimliKvGirdisi, 'donemKazanci'>,
): string[] =>
  belgeler.flatMap(({ belge: { no, yilIcindeBitti }, rejim, acik, kullanim }) =>
    yilIcindeBitti &&
    rejim.yeniRejim === false &&
    kullanim.diger.greaterThan(0) &&
    !(acik.diger && donemKazanci.diger?.greaterThan(acik.diger))
      ? [`${no}: ${otherIncomeSince(yilIcindeBitti)}`]
      : [],
  );

/**
 * Warns of contribution that is left although the investment's earnings could use it: the year's end takes it. What
 * losses and deductions keep out of the base can use nothing.
 */
export function kullanilmayanKatki(
  belgeler: readonly BelgeHesabi[],
  { donemKazanci }: Pick<IndirimliKvGirdisi, 'donemKazanci'>,
  matrah: Decimal,
): string[] {
  const earning = donemKazanci.yatirim && Decimal.min(donemKazanci.yatirim, matrah);
  if (earning?.lessThanOrEqualTo(topla(belgeler.map(({ kazanc }) => kazanc.yatirim)))) return [];
  return belgeler
    .filter(({ rejim, acik, isletmede }) => rejim.yeniRejim && acik.yatirim && isletmede)
    .flatMap((hesap) => {
      const { yatirim } = hesap.kullanim;
      return unusedWarning(hesap.belge.no, {
        earning,
        shared: belgeler.length > 1,
        difference: savedShare(hesap),
        left: hesap.kalan.plus(yatirim),
        used: yatirim,
      });
    });
}

/** What the ledger holds of the year's earlier periods and the year no longer uses; none where it holds too little. */
export const fazlaKayitlar = (belgeler: readonly BelgeHesabi[]): string[] =>
  belgeler.flatMap(({ belge, kullanim }) =>
    SOURCES.filter((source) => belge.zincir[source].greaterThan(kullanim[source])).map(
      (source) =>
        `${belge.no}: yılın önceki dönemlerinde ${SOURCE_NAMES[source]} için deftere yazılan katkı, bu döneme kadar kullanılandan ${tlMetni(belge.zincir[source].minus(kullanim[source]))} fazla. Fazlası kalan katkıyı eksik gösterir; Katkı Kullanım Defteri ekranında yılın kayıtlarını sondan başlayarak iptal edip bu dönemi yazın.`,
    ),
  );
