/*
 * Works out receipts for self-employed work: income tax withheld, VAT, VAT withheld by the payer
 * and what is left to pay. Each receipt becomes a row of amounts, and the rows are then summed
 * twice, once over all receipts for the displayed result and once over the received ones for the
 * journal entry. The keys of MAKBUZ_TUTARLARI tie this together, naming the row fields, the result
 * items and the table columns alike.
 */
import { carpim, fark, toplam } from '../hesap/arithmetic.ts';
import { VergiHesap } from '../hesap/context.ts';
import { type InLira, kindsOf } from '../hesap/inputs.ts';
import type { VergiParametreSeti } from '../hesap/reader.ts';
import type { VergiSonuc } from '../hesap/result.ts';
import { ozetCumlesi, paraHucre, tlMetni, yuzdeMetni } from '../hesap/texts.ts';
import { STOPAJ_KODLARI } from '../parameter-codes.ts';
import { MAKBUZ_YONU_ADLARI, type MakbuzInput, STOPAJ_TURU_ADLARI } from './inputs.ts';
import { checkWithholdingLimit, kdvOrani, SIFIR_ORAN, tevkifatOf } from './rates.ts';

/**
 * A key added here needs a field of the same name in the row that makbuzTutarlari returns, because
 * the totals and the table read the row by these keys.
 */
export const MAKBUZ_TUTARLARI = {
  brut: 'Brüt ücret',
  stopaj: 'Gelir vergisi stopajı',
  net: 'Net ücret',
  hesaplananKdv: 'Hesaplanan KDV',
  tevkifEdilenKdv: 'Tevkif edilen KDV',
  odenecekToplam: 'Serbest meslek erbabına ödenecek tutar',
} as const;
export type MakbuzTutari = keyof typeof MAKBUZ_TUTARLARI;

const AMOUNTS = kindsOf(MAKBUZ_TUTARLARI);
const HEADLINES: readonly MakbuzTutari[] = ['brut', 'stopaj', 'odenecekToplam'];

type Girdi = InLira<MakbuzInput>;

export function hesaplaSerbestMeslekMakbuzu(
  { hesapTarihi, makbuzlar }: Girdi,
  set: VergiParametreSeti,
): VergiSonuc {
  const h = new VergiHesap('makbuz', set, hesapTarihi);
  const rows = makbuzlar.map((makbuz, index) => makbuzTutarlari(h, makbuz, index));
  // Sums one amount over all receipts unless a narrower list is given.
  const total = (key: MakbuzTutari, of = rows) => toplam(...of.map((row) => row[key]));
  // Only what was received is the user's expense: the journal books these.
  const received = rows.filter(({ yon }) => yon === 'alinan');
  h.bilgiler.alinanSayisi = received.length;
  // Warns only when both directions occur; with a single kind the totals can't be misread.
  if (received.length && received.length < rows.length)
    h.uyari(
      'Toplamlar alınan ve düzenlenen makbuzları birlikte içerir; kayıt önerisi yalnız alınan makbuzlar içindir.',
    );
  if (!received.length) h.adim('Düzenlenen makbuz işletmenin gideri olmadığı için yevmiye kaydı önerilmez.');

  const sources = rows.flatMap((row) => row.sources);
  // The visible item covers every receipt, while the `alinan_` entry beside it covers received
  // ones only, so the two differ as soon as an issued receipt is among them.
  for (const key of AMOUNTS) {
    h.para(key, MAKBUZ_TUTARLARI[key], total(key), sources, { vurgu: HEADLINES.includes(key) });
    h.bilgiler[`alinan_${key}`] = paraHucre(total(key, received));
  }
  h.tablo({
    key: 'makbuzlar',
    title: 'Makbuzlar',
    columns: [
      { key: 'kalem', label: 'Makbuz', type: 'metin' },
      ...AMOUNTS.map((key) => ({
        key,
        label: key === 'odenecekToplam' ? 'Ödenecek' : MAKBUZ_TUTARLARI[key],
        type: 'para' as const,
      })),
    ],
    rows: rows.map((row) => ({
      kalem: `${row.ad} · ${MAKBUZ_YONU_ADLARI[row.yon]}`,
      ...Object.fromEntries(AMOUNTS.map((key) => [key, paraHucre(row[key])])),
    })),
  });
  const odenecek = total('odenecekToplam');
  const sentence = `${rows.length} makbuz: brüt ${tlMetni(total('brut'))}, stopaj ${tlMetni(total('stopaj'))}, ödenecek ${tlMetni(odenecek)}.`;
  return h.bitir(ozetCumlesi(odenecek, 'makbuz', sentence));
}

function makbuzTutarlari(h: VergiHesap, makbuz: Girdi['makbuzlar'][number], index: number) {
  const { aciklama, yon, tutar: brut, stopajTuru, kdvOranTuru, tevkifatKodu } = makbuz;
  const ad = aciklama ?? `${index + 1}. makbuz`;
  // No withholding is a rate of zero without a source, so the steps below need no case of their
  // own for it.
  const stopajOrani =
    stopajTuru === 'yok'
      ? SIFIR_ORAN
      : h.p.sayi(STOPAJ_KODLARI[stopajTuru], `Stopaj oranı: ${STOPAJ_TURU_ADLARI[stopajTuru]}`);
  const oran = kdvOrani(h, kdvOranTuru);
  const stopaj = carpim(brut, stopajOrani?.value);
  const net = fark(brut, stopaj);
  // VAT is taken on the gross fee, not on what remains after income tax.
  const hesaplananKdv = carpim(brut, oran.value);
  const { tutar: tevkifEdilenKdv, kesir, source } = tevkifatOf(h, tevkifatKodu, hesaplananKdv);
  if (kesir) checkWithholdingLimit(h, ad, tevkifatKodu, brut, hesaplananKdv);
  // A gross fee of 10,000 with 20% income tax and 20% VAT, half of that VAT withheld, comes to
  // 8,000 + 2,000 − 1,000 = 9,000.
  const odenecekToplam = fark(toplam(net, hesaplananKdv), tevkifEdilenKdv);
  const withheld = kesir ? ` − tevkifat (${kesir}) ${tlMetni(tevkifEdilenKdv)}` : '';
  h.adim(
    `${ad}: brüt ${tlMetni(brut)} − stopaj (${yuzdeMetni(stopajOrani?.value)}) ${tlMetni(stopaj)} + KDV (${yuzdeMetni(oran.value)}) ${tlMetni(hesaplananKdv)}${withheld} = ${tlMetni(odenecekToplam)}.`,
  );
  const sources = [h.girdi(`makbuz${index + 1}`, ad, brut), stopajOrani?.source, oran.source, source];
  return { ad, yon, brut, stopaj, net, hesaplananKdv, tevkifEdilenKdv, odenecekToplam, sources };
}
