// From one document of an issue to its change cards.
import { foldChars } from '../../text/folding.ts';
import { anahtarOlustur } from '../kayit/madde-anahtari.ts';
import type { GazeteBelgesi } from './belge/bolumler.ts';
import { ALINTI_AC, ALINTI_KAPA, bosluk } from './belge/yazim.ts';
import {
  type Alinti,
  type AlintiAyrimi,
  alintilariAyir,
  alintilariGeriKoy,
  BLOK_YERI,
} from './hukum/alintilar.ts';
import { cumleleriBol } from './hukum/cumleler.ts';
import {
  baskasininDegisikligi,
  degistirenCumleMi,
  degistirenMi,
  kanunTutariBelirler,
} from './hukum/degistiren.ts';
import {
  anilanHedef,
  baslikHedefi,
  cumleHedefi,
  degisiklikBasligiMi,
  type HedefAdlari,
} from './hukum/hedef.ts';
import { type DegistiriciMadde, degistiriciMaddeleriBol, maddesizMetin } from './hukum/maddeler.ts';
import { BOS_KONUM, type CumleBaglami, tekMaddeninKonumu } from './kart/baglam.ts';
import { istekSayisi } from './kart/bloklar.ts';
import { yonergeyiCoz } from './kart/coz.ts';
import { type BolumKunyesi, bosKart, type DegisiklikKarti, elleKart, type MaddeIsi } from './kart/kart.ts';
import { yonergeleriBol } from './kart/yonergeler.ts';
import {
  type YururlukKurali,
  yururlukKurallari,
  yururlukMaddesiMi,
  yururluktenSozEder,
  yururlukUygula,
  yurutmeMaddesiMi,
} from './yururluk.ts';

/**
 * Filled in stages: belgeyiCoz sets degistirenMi while it reads, and the two counts can only be
 * set once the cards exist.
 */
export interface GazeteBolumu extends BolumKunyesi {
  kurum: string | null;
  degistirenMi: boolean;
  kartSayisi: number;
  elleSayisi: number;
  /** The length of its text. */
  karakter: number;
  /** Of a law: consolidated texts name it beside each provision that it changed. */
  kanunNo: string | null;
  not: string | null;
}

const NO_VERB =
  'Cümlede tanınan bir değişiklik fiili (değiştirilmiştir, eklenmiştir, yürürlükten kaldırılmıştır) bulunamadı.';
const OTHERS_CHANGE =
  'Cümle bir kanunun değiştiğini söylüyor; bu belge kanun değiştiremez. Değişikliği hangi kanunun yaptığına Resmî Gazete’den bakın.';
const SETS_AMOUNT =
  'Tebliğ, kanundaki bir tutarı, haddi, oranı ya da tarifeyi yeniden belirliyor; yeni değeri Resmî Gazete metninden okuyun.';
const NO_SENTENCE = 'Bu alıntı metin hiçbir değişiklik cümlesiyle eşleştirilemedi.';
const NO_PATTERN = 'Madde bilinen değişiklik kalıplarına uymadı.';
const NO_DATE = 'Belgede yürürlük maddesi bulunamadı; yürürlük tarihi için Resmî Gazete metnine bakın.';

/** A date or a number left over from the page says nothing. */
const FEWEST_LETTERS = 12;
/**
 * A sentence that ends in a colon only introduces what follows. Of the rest, 13 folded letters are
 * enough and 12 are not: "19 Mart 2026" has four and is dropped.
 */
const saysSomething = (sentence: string): boolean =>
  !/:$/.test(sentence) && foldChars(sentence).replace(/[^a-z]/g, '').length > FEWEST_LETTERS;

/** "Bu Kanunun yayımı tarihinden önce…" speaks of the amending text itself. */
const ofItself = (sentence: string): boolean =>
  /^bu (?:kanun|kararname|yonetmeli[kg]|tuzu[kg]|teblig|karar|madde)/.test(foldChars(sentence));

/**
 * One sentence with its quotations taken out, so that words inside a quotation can't pass for an
 * instruction.
 */
interface Cumle {
  metin: string;
  bloklar: Alinti[];
  /** What stands in the list that it opens: a person has to see it. */
  liste: string[];
}

/** "Aşağıdaki tebliğler yürürlükten kaldırılmıştır:" */
const OPENS_LIST = /m[iı]şt[iı]r:$/;

function cumleler(marked: string, quotations: readonly Alinti[]): Cumle[] {
  const found: Cumle[] = [];
  let opening: Cumle | null = null;
  for (const sentence of cumleleriBol(marked)) {
    const metin = bosluk(sentence.replace(BLOK_YERI, ' '));
    // The marker holds the quotation's place in the list; a number without a quotation adds
    // nothing.
    const bloklar = [...sentence.matchAll(BLOK_YERI)].flatMap(([, id]) => quotations[Number(id)] ?? []);
    // While a list is open, a sentence without a quotation or an instruction counts as one of its
    // items. Under "Aşağıdaki tebliğler yürürlükten kaldırılmıştır:" the items a) and b) both go
    // into liste and become no sentences of their own.
    if (opening && !bloklar.length && !yonergeleriBol(metin).length) {
      opening.liste.push(metin);
      continue;
    }
    const next: Cumle = { metin, bloklar, liste: [] };
    found.push(next);
    // Any sentence that is no item ends the list before it, and may open the next.
    opening = OPENS_LIST.test(metin) ? next : null;
  }
  return found;
}

/** Makes the cards of a sentence's changes; false when it asks for none. */
function cumleyiOku({ metin, bloklar, liste }: Cumle, work: MaddeIsi, amends: boolean): boolean {
  // Emptied before the early returns below. The caller collects what is left in this queue after
  // each sentence and would otherwise report the quotations of the one before again.
  work.blokKuyrugu = [];
  // An amount set anew gets one card for a person, with the list below the sentence, as the new
  // values often stand there. It is asked before the check for others' changes, which could
  // otherwise drop the sentence.
  if (kanunTutariBelirler(metin, work.bolum.tur)) {
    const { hedef } = cumleHedefi(metin, work.baglam);
    const kaynakMetin = alintilariGeriKoy([metin, ...liste].join('\n'), work.alintilar);
    const konum = hedef && tekMaddeninKonumu(metin);
    work.kartlar.push(
      bosKart(work.bolum, work.atif, { tur: 'elle', kaynakMetin, elleNedeni: SETS_AMOUNT, hedef, konum }),
    );
    return true;
  }
  // Only a sentence with an instruction can report someone else's change.
  const told = yonergeleriBol(metin).length ? baskasininDegisikligi(metin, work.bolum.tur) : null;
  if (told) {
    // A change that this kind of text can't make is shown in an amending document, without a
    // target. Other reported changes pass without a card.
    if (told === 'yapamaz' && amends)
      elleKart(work, alintilariGeriKoy(metin, work.alintilar), OTHERS_CHANGE, null);
    return false;
  }
  const { hedef, yeniMi } = cumleHedefi(metin, work.baglam, work.bolum.tur);
  // A newly named text starts without a position. With the old one kept, a bare "second paragraph"
  // would be looked for under an article of the text before.
  if (yeniMi) work.baglam = { ...work.baglam, hedef, konum: BOS_KONUM, yerler: null };
  // The sentence then gets no target, but the context keeps the old one for the sentences after
  // it.
  const itself = !yeniMi && ofItself(metin);
  const instructions = yonergeleriBol(metin);
  work.cumle = alintilariGeriKoy([metin, ...liste].join('\n'), work.alintilar);
  // A copy, because the queue is used up while the instructions are read and the sentence has to
  // keep its own list.
  work.blokKuyrugu = [...bloklar];
  work.kalanIstek = istekSayisi(metin);
  work.bloklarAcik = false;
  for (const instruction of instructions) yonergeyiCoz(instruction, work, itself ? null : work.baglam.hedef);
  // In an amending document a sentence without a known verb is handed to a person, unless it says
  // too little to matter.
  if (!instructions.length && amends && saysSomething(metin))
    elleKart(work, work.cumle, NO_VERB, itself ? null : work.baglam.hedef, tekMaddeninKonumu(metin));
  return instructions.length > 0;
}

/** An article with its sentences, of which some may amend another text. */
interface OkunacakMadde extends DegistiriciMadde {
  ayrim: AlintiAyrimi;
  cumleler: Cumle[];
  /** The first that amends; what follows it may go on from it without naming the text again. */
  ilkDegistiren: number;
}

function okunacak(article: DegistiriciMadde, { tur, baslik }: BolumKunyesi): OkunacakMadde {
  const ayrim = alintilariAyir(article.govde);
  const sentences = cumleler(ayrim.isaretliTalimat, ayrim.alintilar);
  // -1 when no sentence amends; maddeyiOku and belgeyiCoz both test for that.
  const ilkDegistiren = sentences.findIndex(({ metin }) => degistirenCumleMi(metin, tur, baslik));
  return { ...article, ayrim, cumleler: sentences, ilkDegistiren };
}

/** Makes the cards of an amending article; gives the text that it amended last. */
function maddeyiOku(
  { atif, ayrim, cumleler: all, ilkDegistiren }: OkunacakMadde,
  bolum: GazeteBolumu,
  baglam: Pick<CumleBaglami, 'hedef' | 'adlar'>,
): Pick<MaddeIsi, 'kartlar' | 'baglam'> {
  const { talimat, alintilar, bloklar } = ayrim;
  const work: MaddeIsi = {
    atif,
    alintilar,
    bolum,
    blokKuyrugu: [],
    kalanIstek: 0,
    bloklarAcik: false,
    cumle: '',
    baglam: { ...baglam, konum: BOS_KONUM, yerler: null },
    kartlar: [],
    sonKart: null,
  };
  const titled = degisiklikBasligiMi(bolum.baslik);
  // Under an amending title all sentences count. Elsewhere reading starts at the first that
  // amends: with ilkDegistiren 2, the two sentences before it give no card.
  const sentences = titled ? all : all.slice(Math.max(0, ilkDegistiren));
  const left: Alinti[] = [];
  // Under an amending title an instruction is enough, even when no sentence passed the stricter
  // test for one that amends.
  if (ilkDegistiren >= 0 || (titled && all.some(({ metin }) => yonergeleriBol(metin).length))) {
    for (const sentence of sentences) {
      cumleyiOku(sentence, work, bolum.degistirenMi);
      left.push(...work.blokKuyrugu);
    }
  } else if (bolum.degistirenMi && (bloklar.length || degisiklikBasligiMi(bolum.baslik))) {
    // Other texts have provisions of their own beside those that amend.
    const text = bosluk(talimat);
    // An article that speaks of the amending text itself must not inherit the target of the
    // article before.
    const before = ofItself(text) ? null : work.baglam.hedef;
    const target = anilanHedef(text, { hedef: before, adlar: work.baglam.adlar });
    // The whole article becomes one card, with its quotations put back in place; its blocks follow
    // below as cards of their own.
    if (text) elleKart(work, alintilariGeriKoy(text, alintilar), NO_PATTERN, target, tekMaddeninKonumu(text));
    left.push(...bloklar);
  }
  // No quoted provision gets lost: one that no instruction took up becomes a card for a person,
  // aimed at the text that was amended last.
  for (const { metin } of left)
    elleKart(work, `${ALINTI_AC}${metin}${ALINTI_KAPA}`, NO_SENTENCE, work.baglam.hedef);
  return work;
}

/** The cards of a document; notes on its section whether it amends other texts. */
export function belgeyiCoz(
  { tur, govde }: GazeteBelgesi,
  bolum: GazeteBolumu,
  adlar: HedefAdlari,
  gazeteTarihi: string | null,
): DegisiklikKarti[] {
  // All articles are split into sentences before any is read, because whether the document amends
  // is judged from all of them together.
  const articles = degistiriciMaddeleriBol(govde).map((article) => okunacak(article, bolum));
  const loose = okunacak(maddesizMetin(govde), bolum);
  const sentences = [loose, ...articles].flatMap((article) => article.cumleler.map(({ metin }) => metin));
  // Must be set before the loops below, as maddeyiOku reads it to decide whether an unread
  // sentence deserves a card.
  bolum.degistirenMi = degistirenMi(bolum.baslik, tur, sentences);
  // Starts with the text that the title names and is then handed from article to article, so "the
  // same law" finds the one amended last.
  let hedef = baslikHedefi(bolum.baslik, tur);
  const rules: YururlukKurali[] = [];
  // Keeps the cards in the order they were made and remembers the article of each, for rules on
  // taking effect that speak of single articles. Cards from outside the articles have null.
  const articleOf = new Map<DegisiklikKarti, string | null>();
  for (const sentence of loose.cumleler) {
    const own = foldChars(sentence.metin);
    if (yururlukMaddesiMi(own, bolum.baslik)) rules.push(...yururlukKurallari(sentence.metin, gazeteTarihi));
    else if (degistirenCumleMi(sentence.metin, tur, bolum.baslik)) {
      // Read as an article with one sentence that amends, so the sentences around it, such as
      // signatures, give no cards.
      const alone = { ...loose, cumleler: [sentence], ilkDegistiren: 0 };
      const { kartlar, baglam } = maddeyiOku(alone, bolum, { hedef, adlar });
      for (const card of kartlar) articleOf.set(card, null);
      hedef = baglam.hedef;
    }
  }
  for (const article of articles) {
    const own = foldChars(bosluk(article.ayrim.talimat));
    // An article on taking effect gives no card. It gives a rule only when it speaks of the
    // document itself: in a communiqué, "Bu Tarife yayımı tarihinde yürürlüğe girer" is passed
    // over and dates nothing.
    if (article.tur === 'madde' && yururluktenSozEder(own)) {
      if (yururlukMaddesiMi(own, bolum.baslik)) rules.push(...yururlukKurallari(article.govde, gazeteTarihi));
      continue;
    }
    // The article on who executes the text is skipped, unless a sentence in it amends something.
    if (yurutmeMaddesiMi(own, bolum.baslik) && article.ilkDegistiren < 0) continue;
    const { kartlar, baglam } = maddeyiOku(article, bolum, { hedef, adlar });
    for (const card of kartlar) articleOf.set(card, anahtarOlustur(article.tur, String(article.no)));
    // Its own provisional articles tell nothing of what the next article amends.
    if (article.tur === 'madde') hedef = baglam.hedef;
  }
  const cards = [...articleOf.keys()];
  // Comes after both loops because the article on taking effect usually stands at the end, behind
  // the changes that it dates. Without a rule the date stays null with a note, and the day of the
  // issue is not assumed.
  if (rules.length) yururlukUygula(cards, rules, gazeteTarihi, (card) => articleOf.get(card) ?? null);
  else for (const card of cards) card.yururluk = { tarih: null, not: NO_DATE };
  return cards;
}

/**
 * Written in folded form, since they are compared with folded text: "İPTALİNE" is found as
 * "iptaline".
 */
const ANNULS = ['iptaline', 'yururlugunun durdurulmasina', 'iptal edilmesine'];
/**
 * In characters; a longer sentence is cut there.
 */
const LONGEST_RULING = 1500;

/** A court's decision is read by a person, when it annuls or suspends something. */
export function yargiKartlari({ govde }: GazeteBelgesi, bolum: BolumKunyesi): DegisiklikKarti[] {
  const text = bosluk(govde.join(' '));
  const annuls = (part: string) => ANNULS.some((words) => foldChars(part).includes(words));
  if (!annuls(text)) return [];
  // Takes the first piece up to a full stop that holds one of the phrases. "Esas Sayısı: 2025/1."
  // is passed over and the sentence on the annulment behind it is taken. When no single piece
  // holds a phrase, the whole text stands in.
  const sentence = text.match(/[^.]+\./g)?.find(annuls) ?? text;
  // One card at most, however many rules the decision annuls.
  return [
    bosKart({ ...bolum, tur: 'yargi' }, 'Yargı kararı', {
      tur: 'elle',
      kaynakMetin: sentence.slice(0, LONGEST_RULING).trim(),
      elleNedeni:
        'Yargı kararında iptal ya da yürürlüğü durdurma hükmü var; etkisi ve yürürlük tarihi elle incelenmelidir.',
    }),
  ];
}
