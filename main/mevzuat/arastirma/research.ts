/*
 * Searches the local store for a topic and turns the outcome into a record that can be saved. The
 * work has two phases: arastirmaHazirla is a generator that does the slow reading with pauses and
 * returns a HazirArastirma, and arastirmayiYaz then inserts that record and its audit entry in one
 * go. The sources, missing documents and store figures are copied into the record, so reading it
 * later needs no new search.
 */
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import type { mevzuatArastirmaYap } from '#shared/contracts/mevzuat/arastirma.ts';
import type { Steps } from '#shared/data/steps.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { eksikBelgeAdaylari } from '#shared/mevzuat/arastirma/eksik-belgeler.ts';
import { konuyuCozumle, vurguSozcukleri } from '#shared/mevzuat/arastirma/konu.ts';
import { maddeEtiketiOlustur } from '#shared/mevzuat/kayit/madde-anahtari.ts';
import { baglamParcasi } from '#shared/mevzuat/metin/highlight.ts';
import { formatInteger } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import { listMevzuatNumaraliBelgeAnahtarlari } from '../../db/stores/mevzuat/depo/documents.ts';
import { mevzuatDepoOzeti } from '../../db/stores/mevzuat/depo/store-summary.ts';
import { listMevzuatKunyeleri } from '../../db/stores/mevzuat/depo/versions.ts';
import { ekleMevzuatArastirma } from '../../db/stores/mevzuat/research.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import { type BulunanMadde, konuyuAra } from './search.ts';
import type { SakliKaynak } from './stored.ts';

type Istek = InputOf<typeof mevzuatArastirmaYap>;

export const TARIH_SIRASI_HATASI = 'Başlangıç tarihi bitiş tarihinden sonra olamaz.';
const QUOTE = 420;

function kaynaklariDondur(db: Db, hits: readonly BulunanMadde[], kokler: readonly string[]): SakliKaynak[] {
  // One call fetches the version details of all hits; the loop below only looks them up.
  const kunyeler = listMevzuatKunyeleri(
    db,
    hits.map(({ surumId }) => surumId),
  );
  // metin, surumId and anahtar are taken out so that the spread doesn't carry them. The article's
  // own key comes back as maddeAnahtari, while anahtar becomes the article's id. These fields
  // stand after both spreads because the last one written wins.
  return hits.flatMap(({ metin, surumId, anahtar, ...hit }, index) => {
    const kunye = kunyeler.get(surumId);
    // A hit without version details is skipped, but sira keeps its search rank: if the second of
    // three is skipped, the others stay 1 and 3.
    if (!kunye) return [];
    const { parcalar, basKesik, sonKesik } = baglamParcasi(metin, vurguSozcukleri(kokler), QUOTE);
    return [
      {
        ...hit,
        ...kunye,
        basKesik,
        sonKesik,
        anahtar: hit.maddeId,
        maddeAnahtari: anahtar,
        sira: index + 1,
        maddeEtiketi: maddeEtiketiOlustur(hit.maddeTuru, hit.maddeNo),
        alinti: parcalar,
      },
    ];
  });
}

/**
 * All that the write needs. The type of kayit is taken from the store function, so a new column
 * there shows up here as a type error.
 */
export interface HazirArastirma {
  kayit: Parameters<typeof ekleMevzuatArastirma>[1];
  kaynakSayisi: number;
  ileti: string;
}

/** Searches the store for a topic; what it finds is kept as it reads today. */
export function* arastirmaHazirla(
  db: Db,
  { konu, turler, baslangic, bitis, limit }: Istek,
  programSurumu: string,
): Steps<HazirArastirma> {
  // Equal dates pass, and a missing one leaves that side open.
  if (baslangic && bitis && baslangic > bitis) throw new ZvError('DOGRULAMA', TARIH_SIRASI_HATASI);
  const cozum = konuyuCozumle(konu);
  const { satirlar, toplam, aciklama } = yield* konuyuAra(db, cozum, { turler, baslangic, bitis }, limit);
  // konuyuAra returns an empty aciklama when the topic gives no query at all. A search that ran
  // and found nothing does not stop here: it is saved with a total of 0.
  if (!aciklama)
    throw new ZvError(
      'DOGRULAMA',
      'Konuda aranabilecek anlamlı sözcük yok. Bir kavram, kanun adı ya da kanun numarası yazın.',
    );
  yield;
  // Works on the full article texts, before kaynaklariDondur cuts them to excerpts.
  const eksikler = eksikBelgeAdaylari({
    metinler: satirlar.map(({ metin }) => metin),
    konuCozumu: cozum,
    mevcut: listMevzuatNumaraliBelgeAnahtarlari(db),
  });
  const { belgeSayisi, sonErisim } = mevzuatDepoOzeti(db);
  return {
    kayit: {
      konu: cozum.konu,
      turlerJson: JSON.stringify(turler),
      baslangic,
      bitis,
      programSurumu,
      sorguAciklamasi: aciklama,
      toplamEslesme: toplam,
      depoBelgeSayisi: belgeSayisi,
      depoSonErisim: sonErisim,
      kaynaklarJson: JSON.stringify(kaynaklariDondur(db, satirlar, cozum.kokler)),
      eksikBelgelerJson: JSON.stringify(eksikler),
    },
    kaynakSayisi: satirlar.length,
    ileti: outcome(toplam, satirlar.length, eksikler.length, belgeSayisi),
  };
}

export function arastirmayiYaz(
  { kayit, kaynakSayisi, ileti }: HazirArastirma,
  ctx: HandlerContext,
): ResultOf<typeof mevzuatArastirmaYap> {
  // The insert comes first because the audit entry needs the new id.
  const { id, konu, toplamEslesme } = ekleMevzuatArastirma(ctx.repo, kayit, 'Mevzuat araştırması yapıldı');
  auditRecord(ctx, {
    table: 'mevzuat_arastirmalari',
    id,
    after: { konu, toplamEslesme, kaynakSayisi },
  });
  return { arastirmaId: id, ileti };
}

function outcome(toplam: number, shown: number, missing: number, belgeSayisi: number): string {
  // An empty store is tested first, since it would otherwise read as a topic without matches.
  if (!belgeSayisi)
    return 'Yerel mevzuat deposu boş. Araştırma kaydedildi; önce ilgili kanunları depoya indirin.';
  const lacking = missing ? ` Depoda olmayan ${missing} belge listelendi.` : '';
  if (!shown) return `Yerel depoda bu konuyla eşleşen madde bulunamadı.${lacking}`;
  // With 120 found, 50 shown and 2 missing: "120 madde bulundu; en uygun 50 tanesi kaydedildi.
  // Depoda olmayan 2 belge listelendi."
  const cut = shown < toplam ? `; en uygun ${formatInteger(shown)} tanesi kaydedildi` : ' ve kaydedildi';
  return `${formatInteger(toplam)} madde bulundu${cut}.${lacking}`;
}
