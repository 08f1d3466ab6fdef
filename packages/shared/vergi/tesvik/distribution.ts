// A period's earnings, shared out among the certificates in their order.
import { Decimal, ONE, toMoney, ZERO } from '../../money/decimal.ts';
import { formatDateTR } from '../../text/dates.ts';
import { sifirAlti, topla } from '../hesap/arithmetic.ts';
import type { VergiHesap } from '../hesap/context.ts';
import type { InLira } from '../hesap/inputs.ts';
import { tlMetni, yuzdeMetni } from '../hesap/texts.ts';
import type { IndirimliKvInput } from '../indirimli-kv-input.ts';
import { type Lapse, lapseWarnings, lostIn, unusedWarning } from './lapse.ts';
import {
  DIGER_KAZANC_KAPALI,
  digerKazancaAcik,
  digerKazancSiniri,
  ESKI_BELGEDE_DIGER_KAZANC,
  kullanim,
  kullanimKurallari,
  kullanimSuresi,
  okuyucu,
  sonrakiHarcama,
  tevsiKazanci,
} from './limits.ts';
import { eksikRejimTarihi, type Rejim, type RejimGirdisi, rejimiTuret } from './regime.ts';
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
  /** Of the whole investment; without an amount on the certificate, what is earned stands in. */
  toplamKatki?: Decimal | null;
  /** Spent for the tax reduction after the period. */
  sonrakiHarcama?: Decimal;
  /** What earlier years left unused. */
  yanan?: Lapse;
  vergiIndirimOrani: Decimal;
  /** The contribution used in earlier years, and in this year's earlier quarters. */
  oncekiYillar: BySource;
  zincir: BySource;
  ilkKullanimYili: number | null;
  rejim: RejimGirdisi;
}

export type IndirimliKvGirdisi = Omit<Input, 'belgeler'> & { belgeler: readonly IndirimliKvBelgesi[] };

export interface BelgeHesabi {
  belge: IndirimliKvBelgesi;
  rejim: Rejim;
  sure: SureDurumu;
  /** Why the certificate takes no part. */
  neden: string | null;
  /** The general rate less the reduced one. */
  fark: Decimal;
  /** What is left of the contribution, and of the part that other income may use. */
  kalan: Decimal;
  digerSiniri: Decimal;
  digerAcik: boolean;
  /** Earnings that the user assigned. */
  acik: BySource<Decimal | null>;
  kazanc: BySource;
  kullanim: BySource;
  kullanilamayan: Decimal;
  yanan: Decimal;
  sinirlar: string[];
}

export const toplamOf = ({ yatirim, diger }: BySource): Decimal => yatirim.plus(diger);

/** A certificate before any earnings; what stops the whole calculation goes to `engeller`. */
export function belgeHesabi(
  h: VergiHesap,
  yil: number,
  belge: IndirimliKvBelgesi,
  genel: Decimal,
  engeller: string[],
): BelgeHesabi {
  const { girdi, no, havuz, oncekiYillar } = belge;
  const rejim = rejimiTuret(belge.rejim);
  const neden = excludedBecause(belge, h.asOf);
  const sinirlar = [...rejim.notlar];
  const kurallar = neden
    ? null
    : kullanimKurallari(okuyucu(h), rejim.yeniRejim ?? false, rejim.karar === '9903');
  if (!neden && rejim.yeniRejim === null)
    engeller.push(`${no} belgesinin rejimi belirlenemedi: ${eksikRejimTarihi(belge.rejim)} Bu tarihi girin.`);
  if (!neden && !kurallar) engeller.push(`${no} belgesinin kullanım sınırları Parametreler defterinde yok.`);

  const sure = kullanimSuresi(
    yil,
    girdi.ilkDonemYili ?? belge.ilkKullanimYili,
    toplamOf(oncekiYillar),
    kurallar?.azamiDonem ?? null,
  );
  if (sure.risk === 'bilinmiyor')
    sinirlar.push('İlk kullanım dönemi bilinmediği için süre sınırı denetlenemedi.');
  if (sure.risk === 'yaklasiyor')
    sinirlar.push(`Kullanım süresinin bitmesine ${sure.kalanDonem} dönem kaldı.`);
  if (girdi.devirTarihi)
    sinirlar.push(
      `Belge ${formatDateTR(girdi.devirTarihi)} tarihinde devredildi; devirden önce kullanılan katkının önceki kullanıma dahil olduğunu kontrol edin.`,
    );

  const lost = rejim.yeniRejim ? lostIn(belge.yanan) : ZERO;
  if (!neden)
    for (const text of [
      ...(rejim.yeniRejim ? lapseWarnings(no, belge.yanan) : []),
      ...sonrakiHarcama(no, belge.sonrakiHarcama),
    ])
      h.uyari(text);
  let left = sifirAlti((havuz ?? ZERO).minus(toplamOf(oncekiYillar)).minus(lost));
  if (girdi.yenidenDegerlemeOrani && !girdi.yatirimDonemi) {
    const raised = toMoney(left.times(ONE.plus(girdi.yenidenDegerlemeOrani)));
    h.adim(
      `${no}: devreden katkı ${tlMetni(left)} × (1 + ${yuzdeMetni(girdi.yenidenDegerlemeOrani)}) = ${tlMetni(raised)}.`,
    );
    left = raised;
  } else if (girdi.yenidenDegerlemeOrani) sinirlar.push('Yatırım sürdüğü için katkı yeniden değerlenmedi.');

  const expired = sure.risk === 'doldu';
  if (expired) sinirlar.push('Kullanım süresi doldu; kalan katkı kullanılamaz.');
  const otherRules = kurallar && digerKazancaAcik(kurallar, girdi.yatirimDonemi, sure.sira) ? kurallar : null;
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
    acik: {
      yatirim: girdi.yatirimKazanci ?? tevsiKazanci(h, girdi.tevsi, `${no}: `),
      diger: girdi.digerKazanci,
    },
    kazanc: { ...NONE },
    kullanim: { ...NONE },
    kullanilamayan: ZERO,
    yanan: lost.plus(expired ? left : ZERO),
    sinirlar,
  };
}

function excludedBecause({ durum, havuz, rejim }: IndirimliKvBelgesi, periodEnd: string): string | null {
  if (durum !== 'aktif' && durum !== 'tamamlandi') return 'Belge iptal edilmiş ya da arşivde';
  if (!havuz) return 'Yatırıma katkı tutarı bilinmiyor';
  const start = rejim.yatirimBaslangicTarihi ?? rejim.basvuruTarihi ?? rejim.belgeTarihi;
  return start && start > periodEnd ? 'Yatırım bu dönemden sonra başlıyor' : null;
}

/** Whether the entered earnings can carry what the certificates claim. */
export function ortakTavan(
  belgeler: readonly BelgeHesabi[],
  { donemKazanci }: IndirimliKvGirdisi,
  engeller: string[],
) {
  const exceeded = SOURCES.filter((source) => donemKazanci[source]?.lessThan(assigned(belgeler, source)));
  for (const source of exceeded)
    engeller.push(`Belgelere yazılan ${SOURCE_NAMES[source]} dönemin toplamını aşıyor.`);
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
 * Assigned earnings go first; of the rest each certificate takes as much as it can use. `matrah` is the base that no
 * other reduced rate has taken, which all of them together never exceed.
 */
export function dagit(
  belgeler: readonly BelgeHesabi[],
  { donemKazanci }: IndirimliKvGirdisi,
  matrah: Decimal,
): void {
  let baseLeft = matrah;
  const give = (hesap: BelgeHesabi, source: Kaynak, offered: Decimal, isAssigned: boolean): Decimal => {
    if (source === 'diger' && offered.greaterThan(0) && !hesap.digerAcik)
      hesap.sinirlar.push(DIGER_KAZANC_KAPALI);
    const cap = source === 'diger' ? Decimal.min(hesap.kalan, hesap.digerSiniri) : hesap.kalan;
    const usable = hesap.fark.greaterThan(0)
      ? cap.dividedBy(hesap.fark).toDecimalPlaces(2, Decimal.ROUND_UP)
      : ZERO;
    const kazanc = Decimal.min(offered, baseLeft, isAssigned ? offered : usable);
    if (kazanc.lessThan(offered) && kazanc.equals(baseLeft))
      hesap.sinirlar.push(`İndirimli orana giren ${SOURCE_NAMES[source]} matrahla sınırlandı.`);
    const use = kullanim(kazanc, hesap.fark, hesap.kalan, source === 'diger' ? hesap.digerSiniri : undefined);
    if (isAssigned && use.sinir) {
      hesap.sinirlar.push(
        use.sinir === 'kalan_katki'
          ? 'Kullanım kalan katkıyla sınırlandı.'
          : 'Diğer faaliyet kazancındaki kullanım kendi sınırına ulaştı.',
      );
      hesap.kullanilamayan = hesap.kullanilamayan.plus(use.kullanilamayan);
    }
    hesap.kazanc[source] = kazanc;
    hesap.kullanim[source] = use.kullanilan;
    hesap.kalan = hesap.kalan.minus(use.kullanilan);
    baseLeft = baseLeft.minus(Decimal.min(kazanc, usable));
    return kazanc;
  };
  for (const source of SOURCES)
    for (const hesap of belgeler) {
      const own = hesap.acik[source];
      if (own) give(hesap, source, own, true);
    }
  const free: BySource = { ...NONE };
  for (const source of SOURCES) {
    free[source] = sifirAlti((donemKazanci[source] ?? ZERO).minus(assigned(belgeler, source)));
    for (const hesap of belgeler)
      if (!hesap.acik[source]) free[source] = free[source].minus(give(hesap, source, free[source], false));
  }
  // What none of them could take was cut off by the limit of the last one that was open to it.
  for (const source of SOURCES) {
    const cut = Decimal.min(free[source], baseLeft);
    const last = belgeler.findLast(
      ({ belge, acik, fark, digerAcik, digerSiniri }) =>
        !acik[source] &&
        fark.greaterThan(0) &&
        (source === 'yatirim' || (digerAcik && digerSiniri.plus(belge.oncekiYillar.diger).greaterThan(0))),
    );
    if (!last || cut.lessThanOrEqualTo(0)) continue;
    last.kullanilamayan = last.kullanilamayan.plus(toMoney(cut.times(last.fark)));
    last.sinirlar.push(
      `${tlMetni(cut)} ${SOURCE_NAMES[source]} katkı sınırı nedeniyle indirimli orana girmedi.`,
    );
    baseLeft = baseLeft.minus(cut);
  }
}

/** Warns of contribution that is left although the investment's earnings could use it: the year's end takes it. */
export function kullanilmayanKatki(
  belgeler: readonly BelgeHesabi[],
  { donemKazanci }: IndirimliKvGirdisi,
): string[] {
  const earning = donemKazanci.yatirim;
  if (earning?.lessThanOrEqualTo(topla(belgeler.map(({ kazanc }) => kazanc.yatirim)))) return [];
  return belgeler
    .filter(({ rejim, acik }) => rejim.yeniRejim && acik.yatirim)
    .flatMap(({ belge, fark, kalan, kullanim: { yatirim } }) =>
      unusedWarning(belge.no, {
        earning,
        shared: belgeler.length > 1,
        difference: fark,
        left: kalan.plus(yatirim),
        used: yatirim,
      }),
    );
}
