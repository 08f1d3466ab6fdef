import { type AdatOptions, type AdatRate, adatInterest, computeAdat } from '../../belge/muavin/adat.ts';
import type { EngineEntry } from '../../belge/muavin/entry.ts';
import { daysBetween } from '../../dates/iso-date.ts';
import { D, type Decimal, ZERO } from '../../money/decimal.ts';
import { fromMinor, toMinor } from '../../money/minor.ts';
import { src } from '../../money/source-ref.ts';
import { TCMB_AVANS_FAIZ_KODU } from '../../parametre/codes.ts';
import { sameValue } from '../../parametre/versions.ts';
import { formatDateTR } from '../../text/dates.ts';
import { carpim, topla, toplam } from '../hesap/arithmetic.ts';
import { type KalemSecenekleri, type Kaynaklar, VergiHesap } from '../hesap/context.ts';
import type { InLira } from '../hesap/inputs.ts';
import type { VergiParametreSeti } from '../hesap/reader.ts';
import { sutunlar, type VergiSonuc } from '../hesap/result.ts';
import { formatKurus, ozetCumlesi, paraHucre, tlMetni, yuzdeMetni } from '../hesap/texts.ts';
import { kdvOrani } from '../kdv/rates.ts';
import { ADAT_YONU_ADLARI, type AdatInput } from './input.ts';

export type AdatMuavini = Omit<AdatOptions, 'rate' | 'dayBasis'> & { entries: readonly EngineEntry[] };
type Girdi = Omit<InLira<AdatInput>, 'muavin'> & { muavin: AdatMuavini | null };
type Donem = Girdi['donemler'][number];

interface Satir {
  adat: Decimal;
  faiz: Decimal | null;
  sources: Kaynaklar;
  cells: Record<string, string | null>;
}

const ORAN_YOK = 'Yıllık emsal faiz oranını girin.';

export function hesaplaAdat(girdi: Girdi, set: VergiParametreSeti): VergiSonuc {
  const { muavin, donemler, gunEsasi, yon } = girdi;
  const days = muavin
    ? [`${muavin.year}-01-01`, `${muavin.year}-12-31`]
    : donemler.flatMap(({ baslangic, bitis }) => [baslangic, bitis]).sort();
  const h = new VergiHesap('adat', set, girdi.hesapTarihi ?? days.at(-1) ?? '');
  const oran = emsalOran(h, girdi, days);
  const rate: AdatRate | null = oran && {
    fraction: oran.value.toString(),
    sourceLabel: oran.source.label,
    sourceId: oran.source.id,
    kind: girdi.emsalKaynagi === 'parametre' ? 'parametre' : 'girdi',
    confirmed: true,
  };
  const { rows, note } = muavin
    ? muavinSatirlari(h, girdi, muavin, rate)
    : { rows: donemler.map((donem, index) => donemSatiri(h, girdi, donem, index, rate)), note: '' };

  const adat = topla(rows.map((row) => row.adat));
  const faiz = rate && toplam(...rows.map((row) => row.faiz));
  const kdvRate = kdvOrani(h, girdi.kdvOranTuru);
  const kdv = carpim(faiz, kdvRate.value);
  const fatura = toplam(faiz, kdv);
  h.adim(
    `Faiz = ${formatKurus(adat)} adat × ${yuzdeMetni(oran?.value)} ÷ ${gunEsasi} = ${tlMetni(faiz)} (her satır kuruşa yuvarlanır).`,
  );
  h.adim(
    `KDV = ${tlMetni(faiz)} × ${yuzdeMetni(kdvRate.value)} = ${tlMetni(kdv)}; fatura toplamı ${tlMetni(fatura)}.`,
  );

  const balances = rows.flatMap((row) => row.sources);
  const sources = [...balances, oran?.source];
  const options: KalemSecenekleri = {
    ...(note && { status: 'tahmini', note }),
    eksikNotu: !oran && girdi.emsalKaynagi === 'elle' ? ORAN_YOK : undefined,
  };
  h.para('toplamAdat', 'Toplam adat (bakiye × gün)', adat, balances, options);
  h.oran('faizOrani', 'Yıllık emsal faiz oranı', oran?.value ?? null, [oran?.source], {
    eksikNotu: options.eksikNotu,
  });
  h.para('toplamFaiz', 'Emsal faiz', faiz, sources, { ...options, vurgu: true });
  h.para('hesaplananKdv', 'Faiz üzerinden hesaplanan KDV', kdv, [...sources, kdvRate.source], {
    ...options,
    vurgu: true,
  });
  h.para('faturaToplami', 'Fatura toplamı', fatura, [...sources, kdvRate.source], {
    ...options,
    vurgu: true,
  });
  h.tablo({
    key: 'adat',
    title: 'Adat dökümü',
    columns: sutunlar({
      cari: [muavin ? 'Cari' : 'Dönem', 'metin'],
      ...(!muavin && { baslangic: ['Başlangıç', 'tarih'], bitis: ['Bitiş', 'tarih'] }),
      gun: ['Gün', 'sayi'],
      bakiye: [muavin ? 'Ortalama bakiye' : 'Bakiye', 'para'],
      adat: ['Adat', 'para'],
      faiz: ['Faiz', 'para'],
    }),
    rows: rows.map((row) => ({ ...row.cells, adat: paraHucre(row.adat), faiz: paraHucre(row.faiz) })),
  });
  const sentence = `${ADAT_YONU_ADLARI[yon]} üzerinden emsal faiz ${tlMetni(faiz)}; KDV dahil ${tlMetni(fatura)}.`;
  return h.bitir(ozetCumlesi(fatura, 'emsal faiz', sentence));
}

function emsalOran(
  h: VergiHesap,
  { emsalKaynagi, yillikFaizOrani, emsalDayanagi }: Girdi,
  days: readonly string[],
) {
  if (emsalKaynagi === 'parametre') {
    if (yillikFaizOrani) h.uyari('Defterdeki oran seçildiği için yazılan faiz oranı kullanılmadı.');
    h.adim(`Emsal faiz olarak ${formatDateTR(h.asOf)} tarihindeki TCMB avans faiz oranı alındı.`);
    const oran = h.p.sayi(TCMB_AVANS_FAIZ_KODU, 'TCMB avans faiz oranı');
    const other = days.find((day) => {
      const found = h.p.bul(TCMB_AVANS_FAIZ_KODU, day);
      return oran && found && !sameValue(found.parameter.value, oran.parameter.value);
    });
    if (other)
      h.uyari(
        `TCMB avans faiz oranı bu günler içinde değişti: ${formatDateTR(other)} tarihinde farklıydı, ama bütün günlere ${yuzdeMetni(oran?.value)} uygulandı. Her oranın geçerli olduğu günleri ayrı hesaplayın.`,
      );
    return oran;
  }
  if (!yillikFaizOrani) {
    h.uyari(ORAN_YOK);
    return null;
  }
  if (emsalDayanagi) h.adim(`Emsal oranın dayanağı: ${emsalDayanagi}`);
  else
    h.uyari(
      'Elle girilen emsal oranın dayanağını (örneğin kullanılan kredinin faizi) yazın; incelemede sorulur.',
    );
  return {
    value: D(yillikFaizOrani),
    source: h.girdiOran('yillikFaizOrani', 'Yıllık emsal faiz oranı', D(yillikFaizOrani)),
  };
}

/** A typed balance as the two movements between which it stands. */
export const donemHareketleri = (donemler: readonly Donem[], accountCode: string): EngineEntry[] =>
  donemler.flatMap(({ baslangic, bitis, bakiye }, index) => {
    if (!bakiye.greaterThan(0) || bitis <= baslangic) return [];
    const amount = toMinor(bakiye);
    const movement = (name: string, txDate: string, debit: boolean): EngineEntry => ({
      id: `donem-${index + 1}-${name}`,
      batchId: 'vergi-adat',
      accountCode,
      counterpartyCode: 'ORTAK',
      txDate,
      debitMinor: debit ? amount : 0n,
      creditMinor: debit ? 0n : amount,
    });
    const debitSide = accountCode.startsWith('1');
    return [movement('giris', baslangic, debitSide), movement('cikis', bitis, !debitSide)];
  });

function donemSatiri(
  h: VergiHesap,
  { yon, gunEsasi }: Girdi,
  donem: Donem,
  index: number,
  rate: AdatRate | null,
): Satir {
  const { baslangic, bitis, bakiye, aciklama } = donem;
  const cari = aciklama ?? `${index + 1}. dönem`;
  const accountPrefix = yon === 'ortaklardanAlacak' ? '131' : '331';
  const movements = donemHareketleri([donem], accountPrefix);
  if (bitis <= baslangic)
    h.uyari(`${cari}: bitiş tarihi başlangıçtan sonra olmadığı için adat hesaplanmadı.`);
  let [adat, faiz] = [ZERO, rate && ZERO];
  for (let year = Number(baslangic.slice(0, 4)); year <= Number(bitis.slice(0, 4)); year++) {
    const { totalAdat, totalInterest } = computeAdat(movements, {
      year,
      accountPrefix,
      rate,
      dayBasis: gunEsasi,
    });
    [adat, faiz] = [adat.plus(totalAdat.value ?? 0), toplam(faiz, totalInterest.value)];
  }
  const gun = Math.max(0, daysBetween(baslangic, bitis) ?? 0);
  const [from, to] = [formatDateTR(baslangic), formatDateTR(bitis)];
  h.adim(`${from} → ${to} (${gun} gün) × ${tlMetni(bakiye)} = ${formatKurus(adat)} adat.`);
  const source = src('girdi', `donem${index + 1}`, `${from} – ${to} bakiye ${tlMetni(bakiye)}`, {
    amount: bakiye,
    date: baslangic,
  });
  return {
    adat,
    faiz,
    sources: [source],
    cells: { cari, baslangic, bitis, gun: String(gun), bakiye: paraHucre(bakiye) },
  };
}

/** Only the days on which the balance stood on the chosen side count: the others are the partner's claim, or his debt. */
function muavinSatirlari(
  h: VergiHesap,
  { yon, gunEsasi }: Girdi,
  { entries, ...ledger }: AdatMuavini,
  rate: AdatRate | null,
) {
  const report = computeAdat(entries, { ...ledger, rate, dayBasis: gunEsasi });
  const [side, other] =
    yon === 'ortaklardanAlacak' ? (['positive', 'negative'] as const) : (['negative', 'positive'] as const);
  const note = report.totalAdat.note ?? '';
  if (note) h.uyari(note);
  if (!report.rows.length)
    h.uyari(`Muavinde ${ledger.accountPrefix} hesabının ${ledger.year} yılında bakiyesi yok.`);
  const rows = report.rows.map(({ key, name, state, adat: whole }): Satir => {
    const cari = name === key ? key : `${key} ${name}`;
    const [adat, gun] = [fromMinor(state[`${side}Adat`]), state[`${side}Days`]];
    if (state[`${other}Days`])
      h.uyari(
        `${cari}: bakiye ${state[`${other}Days`]} gün ters yöndeydi; bu günler hesaba katılmadı. Onlar için yönü değiştirip ayrıca hesaplayın.`,
      );
    const bakiye = gun ? adat.dividedBy(gun) : ZERO;
    h.adim(`${cari}: ${gun} gün × ortalama ${tlMetni(bakiye)} = ${formatKurus(adat)} adat.`);
    const faiz = rate && adatInterest(adat, rate.fraction, gunEsasi);
    return {
      adat,
      faiz,
      sources: whole.sources,
      cells: { cari, gun: String(gun), bakiye: paraHucre(bakiye) },
    };
  });
  return { rows, note };
}
