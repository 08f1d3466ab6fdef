// Carries a card's change out in the stored article, or says why it can't be done for sure.
import { foldChars } from '../../text/folding.ts';
import { ibareleriCikar } from '../metin/ibareler.ts';
import { bentAyikla, fikraAyikla, maddeIsaretiniSoy } from '../metin/madde-metni.ts';
import { cogulMu, eskiIbareYerleri, ibareYerleri } from './ibareler.ts';
import type { DepoMaddesi, MetinKarti } from './metinler.ts';
import {
  type Aralik,
  BUTUN_MADDE,
  bentIleBaslar,
  genisYer,
  type MaddeIciYer,
  tekFikraMi,
  YER_ISARETI,
  yerleriBul,
} from './yerler.ts';

/**
 * For a change of the text, eski and yeni are the whole article before and after it, not the
 * changed passage alone; for a change of the title they are the two titles.
 */
interface Degisen {
  eski: string;
  yeni: string;
  /** The titles, when the change gives the article one. */
  basliklar?: { eski: string | null; yeni: string };
  etiket?: string;
  notlar?: string[];
}

/**
 * Three outcomes: the change with its texts, “islenmis” when the stored article reads as changed
 * already, or the reason why the place or phrase could not be settled.
 */
export type Degisim = Degisen | 'islenmis' | { neden: string };

/**
 * The range bas to bitis, end excluded, gives way to metin. An empty range inserts, an empty metin
 * deletes.
 */
interface Duzeltme extends Aralik {
  metin: string;
}

const PLACE_UNKNOWN = { neden: 'Değişen yer maddenin metninde kesin olarak bulunamadı.' };

/**
 * Keeps letters and digits alone, so that a comparison ignores spacing and punctuation: “b) Yeni,
 * istisna.” and “b) Yeni istisna” both give “byeniistisna”.
 */
const letters = (text: string): string => foldChars(text).replace(/[^a-z0-9]/g, '');

/** The same words, whatever amendment notes stand among them. */
export const ayniMetinMi = (one: string, other: string): boolean =>
  letters(ibareleriCikar(one)) === letters(ibareleriCikar(other));

/**
 * Looks for the letters in one run, with the notes taken out of both sides first, so a note or a
 * line break in the middle of the stored wording does not hide it.
 */
const holds = (text: string, part: string): boolean =>
  letters(ibareleriCikar(text)).includes(letters(ibareleriCikar(part)));

/**
 * Carries out edits whose offsets all refer to the text as it came in; they must not overlap.
 */
function uygula(text: string, edits: readonly Duzeltme[]): string {
  let changed = text;
  // From the back to the front: with edits at 5 and 20, the one at 20 goes first, and 5 still
  // points to the same character. In the other order a longer or shorter metin would shift the
  // later offsets.
  for (const { bas, bitis, metin } of edits.toSorted((a, b) => b.bas - a.bas))
    changed = changed.slice(0, bas) + metin + changed.slice(bitis);
  // A deletion leaves gaps: “Bir.\nİki.\nÜç.” without “İki.” is “Bir.\n\nÜç.”, which becomes
  // “Bir.\nÜç.”. The clean-up runs over the whole text, so double blanks elsewhere go as well.
  return changed
    .replace(/ {2,}/g, ' ')
    .replace(/ *\n\s*/g, '\n')
    .trim();
}

const wholeArticle = ({ fikra, bentler, parca }: MaddeIciYer): boolean => !fikra && !bentler.length && !parca;

/** New wording may leave out the number or letter of its place. */
function withMark(old: string, current: string): string {
  // For “b) Eski.” and the new wording “Yeni.” the old mark is put in front, or the clause would
  // lose its letter. Wording that brings a mark stays as it is.
  const [mark = ''] = YER_ISARETI.exec(old) ?? [];
  return YER_ISARETI.test(current) ? current : mark + current;
}

/**
 * The new wording comes as a whole article, so its title and the “MADDE 5-” mark are split off
 * first, and only the body is compared with the stored text.
 */
function maddeyiDegistir({ yeniMetin }: MetinKarti, { baslik, metin }: DepoMaddesi): Degisim {
  const { baslik: title, govde } = maddeIsaretiniSoy(yeniMetin ?? '');
  if (ayniMetinMi(metin, govde)) return 'islenmis';
  // basliklar is set only when the new wording brings a title; “Muafiyet:” is kept without its
  // colon. The old title may be null.
  const basliklar = title ? { basliklar: { eski: baslik, yeni: title.replace(/\s*:$/, '') } } : {};
  return { eski: metin, yeni: govde, ...basliklar };
}

/** What of the new wording each place gets, by the numbers or letters that both have. */
function yerlerinMetinleri(text: string, places: readonly Aralik[], current: string): string[] | null {
  // A single place takes all of the new wording, with or without a mark.
  if (places.length === 1) return [current];
  const parts = places.map(({ bas }) => {
    const [mark = ''] = YER_ISARETI.exec(text.slice(bas)) ?? [];
    const label = mark.replace(/[\s().]/g, '');
    if (!label) return null;
    // The mark decides the kind of the part: “(2)” is looked up as paragraph 2, while “2)” or “b)”
    // is looked up as a clause. A place without a mark gives null, which makes the count below
    // fall short.
    return /^\(\s*\d/.test(mark) ? fikraAyikla(current, Number(label)) : bentAyikla(current, [label]);
  });
  const found = parts.filter((part) => part !== null);
  // Nothing of the new wording may be left over.
  return found.length === places.length && letters(found.join('')) === letters(current) ? found : null;
}

function yeriDegistir(places: readonly Aralik[], { yeniMetin }: MetinKarti, text: string): Degisim {
  const current = yeniMetin ?? '';
  const parts = yerlerinMetinleri(text, places, current);
  const [first, last] = [places[0], places.at(-1)];
  if (!first || !last) return PLACE_UNKNOWN;
  // No split by marks was possible. The places can still be replaced as one block, from the start
  // of the first to the end of the last, provided nothing but blanks stands between them;
  // otherwise wording that the card doesn't name would be lost.
  if (!parts) {
    // Without numbers of their own, neighbours are replaced together.
    const between = places.slice(1).some(({ bas }, at) => text.slice(places[at]?.bitis, bas).trim());
    if (between) return { neden: 'Yeni metnin hangi bölümünün nereye geleceği belirlenemedi.' };
    const whole = { bas: first.bas, bitis: last.bitis };
    if (ayniMetinMi(text.slice(whole.bas, whole.bitis), current)) return 'islenmis';
    return { eski: text, yeni: uygula(text, [{ ...whole, metin: current }]) };
  }
  // parts has one entry for each place, in the same order, so the index joins the two.
  const edits = places.map((place, at) => {
    const old = text.slice(place.bas, place.bitis);
    return { ...place, old, metin: withMark(old, parts[at] ?? '') };
  });
  // One place that still reads differently is enough for a change; then the others are written
  // anew too.
  if (edits.every(({ old, metin }) => ayniMetinMi(old, metin))) return 'islenmis';
  return { eski: text, yeni: uygula(text, edits) };
}

/** "birinci fıkradan sonra", "(a) bendinden önce" */
const NEIGHBOUR = /^(?<name>.*?) (?<noun>fıkra|bend|alt bend|cümle)\p{L}* (?<side>sonra|önce)$/u;

/**
 * yer is the place that the new text is put beside, not the place that the new text becomes.
 */
interface Komsu {
  yer: MaddeIciYer;
  side: 'sonra' | 'once';
  /** Sentences stand side by side, paragraphs and clauses below each other. */
  ara: ' ' | '\n';
}

/**
 * Turns a parca such as “(a) bendinden önce” into the clause “a” and the side “once”. Null means
 * that parca names no neighbour, and the caller then takes the place as it stands.
 */
function komsuOku({ fikra, bentler, parca }: MaddeIciYer): Komsu | null {
  const { name = '', noun, side } = NEIGHBOUR.exec(parca ?? '')?.groups ?? {};
  const where = { side: side === 'önce' ? 'once' : 'sonra', ara: noun === 'cümle' ? ' ' : '\n' } as const;
  const labels = [...name.matchAll(/\(([^()]{1,3})\)/g)].map(([, label = '']) => label);
  switch (noun) {
    case 'fıkra':
      // Paragraphs belong to the article itself, so the fikra and bentler of the card are dropped.
      // The cases for sentences and subclauses keep them, as these are counted within their
      // paragraph or clause.
      return { ...where, yer: { ...BUTUN_MADDE, fikra: `${name} fıkra` } };
    case 'cümle':
      return { ...where, yer: { fikra, bentler, parca: `${name} cümle` } };
    case 'alt bend':
      return { ...where, yer: { fikra, bentler, parca: `${name} alt bendi` } };
    case 'bend':
      // The letters in parentheses become the clauses to look for: “(a)” gives the single label
      // “a”. The paragraph of the card still applies.
      return { ...where, yer: { fikra, bentler: labels, parca: null } };
    default:
      return null;
  }
}

/**
 * A paragraph number has both parentheses: “(3)” matches, “3)” does not.
 */
const NUMBERED = /^\(\s*(\d{1,3})\s*\)/;
const RENUMBER =
  'Eklenen fıkranın numarası maddede zaten var; ardından gelen fıkraların numaraları burada kaydırılmadı.';

/** What comes behind the last word of a place. */
function sonaEkle(text: string, place: Aralik, added: string): Duzeltme | null {
  const lines = text.slice(place.bas, place.bitis).split('\n');
  const whole = place.bas === 0 && place.bitis === text.length;
  const isClause = bentIleBaslar(added) && !NUMBERED.test(added);
  // A new clause has to join a list. It is refused when the place has clauses but ends in a line
  // that is none, and when the place is a whole article of several paragraphs, since the card
  // doesn't say which of them holds the list.
  if (isClause) {
    // A list may be followed by words that close its paragraph.
    const closed = lines.some(bentIleBaslar) && !bentIleBaslar(lines.at(-1) ?? '');
    if (closed || (whole && !tekFikraMi(text))) return null;
  }
  // A sentence added to a paragraph of one line stays on that line: “verilir.” becomes “verilir.
  // Süre bir aydır.” Clauses, additions to the whole article and additions to a place of several
  // lines begin a new line.
  const gap = isClause || whole || lines.length > 1 ? '\n' : ' ';
  return { bas: place.bitis, bitis: place.bitis, metin: gap + added };
}

function ekle({ yeniMetin, ibareYeri, capaIbare }: MetinKarti, yer: MaddeIciYer, text: string): Degisim {
  const added = yeniMetin ?? '';
  // Comes before the search for the place, so an addition that the article holds already is
  // recognised even where its place can't be told.
  if (holds(text, added)) return 'islenmis';
  const neighbour = komsuOku(yer);
  const places = yerleriBul(text, neighbour?.yer ?? yer);
  const [place] = places ?? [];
  // An addition needs one single place; with two there would be no telling which one is meant.
  if (!place || places?.length !== 1) return PLACE_UNKNOWN;
  let edit: Duzeltme | null;
  if (capaIbare !== null) {
    const anchors = ibareYerleri(text, capaIbare, place);
    const [anchor] = anchors;
    // The anchor phrase too must stand exactly once in the place, or the reason gives how often it
    // was found.
    if (!anchor || anchors.length > 1) return ibareNedeni(capaIbare, anchors.length);
    edit = yanina(anchor, added, ibareYeri === 'once' ? 'once' : 'sonra', ' ');
  } else if (neighbour) {
    edit = yanina(place, added, neighbour.side, neighbour.ara);
  } else if (ibareYeri === 'basina') {
    edit = basina(text, place, added);
  } else {
    edit = sonaEkle(text, place, added);
  }
  if (!edit) return PLACE_UNKNOWN;
  const number = NUMBERED.exec(added)?.[1];
  // Looks in the text before the change. Putting “(3) Ara hüküm.” behind paragraph 2 of an article
  // that has a paragraph 3 leaves two with that number, and the note tells the reader so.
  const taken = number && fikraAyikla(text, Number(number)) !== null;
  return { eski: text, yeni: uygula(text, [edit]), notlar: taken ? [RENUMBER] : [] };
}

/**
 * Wording that begins with a punctuation mark joins without a gap: “belgeler” and “, bilgiler”
 * give “belgeler, bilgiler”.
 */
const yanina = ({ bas, bitis }: Aralik, added: string, side: 'sonra' | 'once', gap: string): Duzeltme =>
  side === 'sonra'
    ? { bas: bitis, bitis, metin: (/^[,;.:)]/.test(added) ? '' : gap) + added }
    : { bas, bitis: bas, metin: added + gap };

/** Behind the number or letter of the place. */
function basina(text: string, { bas, bitis }: Aralik, added: string): Duzeltme {
  const at = bas + (YER_ISARETI.exec(text.slice(bas, bitis))?.[0].length ?? 0);
  return { bas: at, bitis: at, metin: `${added} ` };
}

function kaldir(yer: MaddeIciYer, text: string): Degisim {
  // A place counts as empty when only its mark and notes remain: “c) (Mülga: 1/2/2021-7100/6 md.)”
  // has no letters left once the note and “c)” are gone.
  const nothingLeft = (part: string) => !letters(ibareleriCikar(part).trim().replace(YER_ISARETI, ''));
  if (nothingLeft(text)) return 'islenmis';
  if (wholeArticle(yer)) return { eski: text, yeni: '', etiket: 'Madde yürürlükten kalkıyor' };
  const places = yerleriBul(text, yer);
  if (!places) return PLACE_UNKNOWN;
  // With several places, one that still has wording is enough to carry out the repeal.
  if (places.every(({ bas, bitis }) => nothingLeft(text.slice(bas, bitis)))) return 'islenmis';
  return {
    eski: text,
    yeni: uygula(
      text,
      places.map((place) => ({ ...place, metin: '' })),
    ),
  };
}

const ibareNedeni = (phrase: string, count: number): { neden: string } => ({
  neden: count
    ? `“${phrase}” ibaresi belirtilen yerde ${count} kez geçiyor.`
    : `“${phrase}” ibaresi belirtilen yerde bulunamadı.`,
});

/** The occurrences that are meant. Where the exact place can't be told, the phrase must stand once around it. */
function ibareleriBul(
  text: string,
  yer: MaddeIciYer,
  phrase: string,
  all: boolean,
  find: (place: Aralik) => Aralik[],
): Aralik[] | { neden: string } {
  const exact = yerleriBul(text, yer);
  // The wider range serves only when the exact place is not found.
  const around = exact ? null : genisYer(text, yer);
  const places = exact ?? (around ? [around] : []);
  if (!places.length) return PLACE_UNKNOWN;
  const hits = places.map(find);
  // Each place must have a hit. Several hits in one place pass only if the card means all of them
  // and the place is exact; in a wider range they might belong to a neighbouring paragraph.
  const wrong = hits.find(({ length }) => length === 0 || (length > 1 && !(all && exact)));
  return wrong ? ibareNedeni(phrase, wrong.length) : hits.flat();
}

function ibareyiDegistir(card: MetinKarti, yer: MaddeIciYer, text: string): Degisim {
  const { eskiIbare, yeniIbare, kaynakMetin } = card;
  const old = eskiIbare ?? '';
  // Leaves out hits inside the new wording. When “Bakanlık” becomes “Bakanlık ve Kurum”, a passage
  // that reads so already is not changed a second time.
  const find = (place: Aralik) => eskiIbareYerleri(text, old, yeniIbare, place);
  const found = ibareleriBul(text, yer, old, cogulMu(kaynakMetin, old), find);
  if (Array.isArray(found))
    return {
      eski: text,
      yeni: uygula(
        text,
        found.map((hit) => ({ ...hit, metin: yeniIbare ?? '' })),
      ),
    };
  // No usable hit for the old phrase. The change counts as done if every place lacks the old
  // phrase and has the new one, as with “%8” to “%10” where only “%10” stands; otherwise the
  // reason is passed on.
  const places = yerleriBul(text, yer) ?? [{ bas: 0, bitis: text.length }];
  const changed =
    yeniIbare && places.every((place) => !find(place).length && ibareYerleri(text, yeniIbare, place).length);
  return changed ? 'islenmis' : found;
}

function ibareEkle(card: MetinKarti, yer: MaddeIciYer, text: string): Degisim {
  const { yeniIbare, capaIbare, ibareYeri, kaynakMetin } = card;
  const added = yeniIbare ?? '';
  // Without an anchor the phrase goes to the beginning or the end of each place.
  if (capaIbare === null) {
    const places = yerleriBul(text, yer);
    if (!places) return PLACE_UNKNOWN;
    if (places.every((place) => ibareYerleri(text, added, place).length)) return 'islenmis';
    const edits = places.map((place) =>
      ibareYeri === 'basina' ? basina(text, place, added) : ibareyiSonaEkle(text, place, added),
    );
    return { eski: text, yeni: uygula(text, edits) };
  }
  const side = ibareYeri === 'once' ? 'once' : 'sonra';
  // The range is a dummy: only the text with its blank is wanted, so that together reads just as
  // the article will after the insertion.
  const whole = yanina({ bas: 0, bitis: 0 }, added, side, ' ').metin;
  const together = side === 'sonra' ? capaIbare + whole : whole + capaIbare;
  // An anchor that already has the phrase beside it is no hit, so the phrase isn't added twice.
  const find = (place: Aralik) => eskiIbareYerleri(text, capaIbare, together, place);
  const found = ibareleriBul(text, yer, capaIbare, cogulMu(kaynakMetin, capaIbare), find);
  if (Array.isArray(found))
    return {
      eski: text,
      yeni: uygula(
        text,
        found.map((hit) => yanina(hit, added, side, ' ')),
      ),
    };
  return ibareYerleri(text, together, { bas: 0, bitis: text.length }).length ? 'islenmis' : found;
}

/** Before the mark that ends the place, unless the phrase brings its own. */
function ibareyiSonaEkle(text: string, { bas, bitis }: Aralik, added: string): Duzeltme {
  // “ve ilan edilir” added to “Belge verilir.” goes before the full stop: “Belge verilir ve ilan
  // edilir.”
  const at = /[.;:,]$/.test(added) ? bitis : bitis - (/[.;:,]$/.test(text.slice(bas, bitis)) ? 1 : 0);
  return yanina({ bas, bitis: at }, added, 'sonra', ' ');
}

/**
 * Has no “islenmis” outcome: a phrase that is absent may have been taken out or may never have
 * stood there, so the reason says that it was not found.
 */
function ibareyiCikar({ eskiIbare, kaynakMetin }: MetinKarti, yer: MaddeIciYer, text: string): Degisim {
  const old = eskiIbare ?? '';
  const find = (place: Aralik) => ibareYerleri(text, old, place);
  const found = ibareleriBul(text, yer, old, cogulMu(kaynakMetin, old), find);
  if (!Array.isArray(found)) return found;
  // With the blank before it: what follows may be a comma.
  const edits = found.map(({ bas, bitis }) => ({
    bas: text[bas - 1] === ' ' ? bas - 1 : bas,
    bitis,
    metin: '',
  }));
  return { eski: text, yeni: uygula(text, edits) };
}

function basligiDegistir({ yeniMetin }: MetinKarti, { baslik }: DepoMaddesi): Degisim {
  const title = (yeniMetin ?? '').trim().replace(/\s*:$/, '');
  // Without a stored title there is nothing to compare; the change is then shown against an empty
  // one, with a note.
  if (baslik && ayniMetinMi(baslik, title)) return 'islenmis';
  const notlar = baslik ? [] : ['Maddenin depodaki metninde başlık yok.'];
  return { eski: baslik ?? '', yeni: title, etiket: 'Yeni başlık', notlar };
}

/**
 * Entry point: picks the handler by the card's action. A card without konum means the whole
 * article.
 */
export function degistir(card: MetinKarti, madde: DepoMaddesi): Degisim {
  const yer = card.konum ?? BUTUN_MADDE;
  const text = madde.metin;
  switch (card.islem) {
    case 'degistirme': {
      if (wholeArticle(yer)) return maddeyiDegistir(card, madde);
      const places = yerleriBul(text, yer);
      return places ? yeriDegistir(places, card, text) : PLACE_UNKNOWN;
    }
    case 'ekleme':
      return ekle(card, yer, text);
    case 'yururlukten_kaldirma':
      return kaldir(yer, text);
    case 'ibare_degistirme':
      return ibareyiDegistir(card, yer, text);
    case 'ibare_ekleme':
      return ibareEkle(card, yer, text);
    case 'ibare_cikarma':
      return ibareyiCikar(card, yer, text);
    case 'baslik_degistirme':
      return basligiDegistir(card, madde);
    case null:
      return { neden: 'Kartta işlem bilgisi yok.' };
  }
}
