/*
 * Splits a gazette text into lines, parts and documents, and turns each document into a section
 * with its change cards. The documents are read in order and share one map of names, so a law that
 * is named in full later can still name the target of an earlier card. Cards get their numbers as
 * they are collected; the notes on cards that belong together quote these numbers and are
 * therefore added last. What could not be found ends up as a warning or a section's note in the
 * result.
 */
import { foldChars } from '../../text/folding.ts';
import {
  belgeleriBol,
  type GazeteBelgesi,
  gazeteUstBilgisi,
  kanunNumarasi,
  ustBolumlereAyir,
} from './belge/bolumler.ts';
import { gazeteSatirlari } from './belge/satirlar.ts';
import type { GazeteOgeTuru } from './belge/turler.ts';
import { bosluk } from './belge/yazim.ts';
import { belgeyiCoz, type GazeteBolumu, yargiKartlari } from './belge-kartlari.ts';
import { type HedefAdlari, hedefAdiAnahtari } from './hukum/hedef.ts';
import type { DegisiklikKarti } from './kart/kart.ts';

/** Changes with the rules of the analysis; stored with every analysis. */
export const GAZETE_ANALIZ_SURUMU = 'gazete-8';

export interface GazeteAnalizSecenekleri {
  /**
   * Goes before the date in the text's head; null or a missing value falls back to that head.
   */
  gazeteTarihi?: string | null;
  /** What the day's index says the text is. */
  turIpucu?: GazeteOgeTuru | null;
  /**
   * Also the title of a section whose document has no title lines of its own.
   */
  baslikIpucu?: string | null;
  /** Sections and cards that earlier parts of the same analysis gave. */
  bolumBaslangici?: number;
  /**
   * The last number already given, so 7 makes the first card number 8.
   */
  siraBaslangici?: number;
}

export interface GazeteAnalizi {
  surum: string;
  tarih: string | null;
  sayi: string | null;
  bolumler: GazeteBolumu[];
  kartlar: DegisiklikKarti[];
  uyarilar: string[];
}

/** Kinds that never change a legal text. */
const BELGE_ATLAMA_NOTLARI: Partial<Record<GazeteOgeTuru, string>> = {
  ilan: 'İlan bölümü mevzuat değişikliği içermez; kart üretilmedi.',
  anlasma: 'Milletlerarası andlaşmalar için kart üretilmez; metni Resmî Gazete’den okuyun.',
};

const NO_CARD = {
  amending: 'Değiştirici belge ama hiçbir hüküm kart olarak çözülemedi; metni Resmî Gazete’den okuyun.',
  other: 'Değişiklik kalıbı bulunmadı; bu bölüm için kart üretilmedi.',
} as const;

/** Cards that change one article of one text are to be read together. */
export function aynıMaddeNotlari(cards: readonly DegisiklikKarti[]): void {
  // Cards left to a person are not counted, nor those without a target or an article key.
  const changes = cards.filter(({ tur, hedef, konum }) => tur === 'degisiklik' && hedef && konum?.anahtar);
  // A target without a number is told apart by its folded name.
  const groups = Map.groupBy(
    changes,
    ({ hedef, konum }) => `${hedef?.tur}:${hedef?.no ?? foldChars(hedef?.ad ?? '')}|${konum?.anahtar}`,
  );
  for (const group of groups.values()) {
    if (group.length < 2) continue;
    const numbers = group.map(({ sira }) => sira).join(', ');
    const note = `Bu sayıda aynı maddeyi değiştiren ${group.length} kart var (kart ${numbers}); birlikte değerlendirin.`;
    // Changes the card in place, so a second call on the same cards would add the note twice.
    for (const card of group) card.notlar.push(note);
  }
}

/** A law may be named in full only behind its first change. */
function nameTargets(cards: readonly DegisiklikKarti[], names: HedefAdlari): void {
  for (const card of cards) {
    const { hedef } = card;
    // Replaces the target by a copy, since other cards may hold the same object. A name that was
    // never found becomes null.
    if (hedef?.no && !hedef.ad) card.hedef = { ...hedef, ad: names.get(hedefAdiAnahtari(hedef)) ?? null };
  }
}

/** Reads the text of an issue, or of one of its items, into sections and change cards. Never fails on a bad text. */
export function analizEtGazete(text: string, options: GazeteAnalizSecenekleri = {}): GazeteAnalizi {
  const { turIpucu, baslikIpucu, bolumBaslangici = 0, siraBaslangici = 0 } = options;
  const head = gazeteUstBilgisi(text);
  const tarih = options.gazeteTarihi ?? head.tarih;
  const result: GazeteAnalizi = {
    surum: GAZETE_ANALIZ_SURUMU,
    tarih,
    sayi: head.sayi,
    bolumler: [],
    kartlar: [],
    uyarilar: [],
  };
  const lines = gazeteSatirlari(text);
  if (!lines.length) return { ...result, uyarilar: ['Çözümlenecek metin boş.'] };

  const names: HedefAdlari = new Map();
  const cardsOf = (document: GazeteBelgesi, section: GazeteBolumu): DegisiklikKarti[] => {
    // Asked first, so the text of a skipped kind is never searched for changes.
    if (BELGE_ATLAMA_NOTLARI[document.tur]) return [];
    if (document.tur === 'yargi') return yargiKartlari(document, section);
    const cards = belgeyiCoz(document, section, names, tarih);
    // Has to follow belgeyiCoz, which sets degistirenMi on the section. A court decision without
    // cards gets no such note.
    if (!cards.length) section.not = NO_CARD[section.degistirenMi ? 'amending' : 'other'];
    return cards;
  };
  for (const document of ustBolumlereAyir(lines, turIpucu).flatMap((part) =>
    belgeleriBol(part, baslikIpucu),
  )) {
    const section: GazeteBolumu = {
      sira: bolumBaslangici + result.bolumler.length + 1,
      tur: document.tur,
      baslik: bosluk(document.baslikSatirlari.join(' ')) || baslikIpucu || 'Başlıksız bölüm',
      kurum: document.kurum,
      degistirenMi: false,
      kartSayisi: 0,
      elleSayisi: 0,
      karakter: document.govde.join('\n').length,
      kanunNo: kanunNumarasi(document),
      not: BELGE_ATLAMA_NOTLARI[document.tur] ?? null,
    };
    const cards = cardsOf(document, section);
    for (const card of cards) {
      result.kartlar.push(card);
      // The card is already in the list, so its length counts it: after a start of 7, the first
      // card gets 7 + 1 = 8.
      card.sira = siraBaslangici + result.kartlar.length;
    }
    section.kartSayisi = cards.length;
    section.elleSayisi = cards.filter(({ tur }) => tur === 'elle').length;
    result.bolumler.push(section);
  }
  nameTargets(result.kartlar, names);
  aynıMaddeNotlari(result.kartlar);
  // No section and no card are different findings, and only the first that applies is reported.
  if (!result.bolumler.length) result.uyarilar.push('Metinde tanınan bir Resmî Gazete bölümü bulunamadı.');
  else if (!result.kartlar.length)
    result.uyarilar.push(
      result.bolumler.some(({ degistirenMi }) => degistirenMi)
        ? NO_CARD.amending
        : 'Metinde değişiklik kalıbı bulunamadı; kart üretilmedi. Bu bir hata değildir: sayıda değişiklik yapan belge olmayabilir.',
    );
  return result;
}
