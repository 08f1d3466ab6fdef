// What an instruction changes, each change with its place and its wording.
import { foldChars } from '../../../text/folding.ts';
import type { Hedef } from '../hukum/hedef.ts';
import { type BaglamKonumu, BOS_KONUM, konumlariKur } from './baglam.ts';
import { bastakiIsaretler, bloklariAl, type Isaret } from './bloklar.ts';
import type { DegisiklikKarti, MaddeIsi } from './kart.ts';
import { fikraNumaralari, type Konum } from './konum.ts';
import type { Onerme, YeniMetin, Yer } from './onermeler.ts';
import { BELIRSIZ, uyeleri } from './siralar.ts';
import type { Duyuru } from './sozler.ts';
import { yeniMaddeBasvurusu, yeniMaddeleriAyir } from './yeni-maddeler.ts';

/**
 * A card's core: kartKur fills in the remaining fields with their empty defaults, so a change
 * names only what differs from them.
 */
export type Degisiklik = Partial<DegisiklikKarti> & Pick<DegisiklikKarti, 'konum' | 'islem' | 'hedef'>;

/** "geçici 3 üncü ve 4 üncü maddeleri": the second may be provisional too. */
const isUnsure = (places: readonly Konum[]): boolean =>
  places.some(
    ({ fikra, bentler, parca, maddeTuru, maddeNo }, index) =>
      maddeNo === BELIRSIZ ||
      [fikra, parca].some((part) => part?.includes(BELIRSIZ)) ||
      bentler.includes(BELIRSIZ) ||
      (maddeTuru === 'madde' && places.slice(0, index).some((one) => one.maddeTuru !== 'madde')),
  );

/** What was replaced or repealed as a whole holds no place for the instructions that follow. */
function behindObject(place: BaglamKonumu): BaglamKonumu {
  // A changed sentence or heading leaves its paragraph and clause standing, so they can still be
  // referred to. Otherwise only the innermost level becomes unsure, and isUnsure then refuses a
  // later place that takes it over.
  if (place.parca) return place;
  return place.bentler.length
    ? { ...place, bentler: [BELIRSIZ] }
    : { ...place, fikra: place.fikra && BELIRSIZ };
}

interface YerlesikMetin {
  konum: Konum;
  yeniMetin: string;
}

const isWholeArticle = ({ anahtar, fikra, bentler, parca }: Konum): boolean =>
  Boolean(anahtar) && !fikra && !bentler.length && !parca;

/** The numbers or letters with which the wording of a place begins; a sentence has none. */
const partLabels = ({ bentler, fikra, parca }: Konum): string[] => {
  // One entry for each such part keeps the count right: without numbers of their own, blockCount
  // compares the number of entries with the blocks in the queue.
  if (parca) return [''];
  if (bentler.length) return bentler;
  const numbers = fikraNumaralari(foldChars(fikra ?? ''));
  // A paragraph without a number, such as the last one, is still counted by its name. A whole
  // article has no labels.
  return numbers.length ? numbers.map(String) : fikra ? uyeleri(fikra) : [];
};

/** Whether the wording has the numbers of these parts, and no others of their rank, or none at all. */
function areNumbers(marks: readonly Isaret[], parts: readonly string[]): boolean {
  // Turkish lower case, as for the marks themselves: "I" becomes "ı" on both sides, where the
  // plain rule would give "i".
  const labels = parts.map((part) => part.toLocaleLowerCase('tr'));
  // Only foreign marks are refused: for parts a and b, the marks a, b pass and a, c fail. Without
  // marks the test holds.
  return marks.every(({ ad }) => labels.includes(ad));
}

/** Whether the wording's own numbers are those of the place it is meant for. */
function fits(konum: Konum, text: string): boolean {
  const article = yeniMaddeBasvurusu(text);
  if (isWholeArticle(konum)) return !article || `${article.tur}:${article.no}` === konum.anahtar;
  // Wording that brings its own article number can't belong to a paragraph, a clause or a finer
  // part.
  if (article) return false;
  const marks = bastakiIsaretler(text);
  if (konum.parca) return !(marks.length && konum.parca.endsWith('cümle'));
  if (konum.bentler.length) return areNumbers(marks, konum.bentler);
  // "(B) fıkrası"
  const letter = /^\((\p{L})\)/u.exec(konum.fikra ?? '')?.[1];
  // Only the first mark counts here. Behind "(B)", lines with "(a)" and "(b)" have the same form,
  // "(a)", and would otherwise be taken for other paragraphs.
  if (letter) return areNumbers(marks.slice(0, 1), [letter]);
  const numbers = fikraNumaralari(foldChars(konum.fikra ?? ''));
  if (marks[0]?.bicim === 'a)') return false;
  // Numbers are compared only when the wording starts in the form "(1)". For the second paragraph
  // "(2)" passes and "(3)" fails, while a text starting with "1." passes as a list within it.
  return !numbers.length || marks[0]?.bicim !== '(1)' || areNumbers(marks, numbers.map(String));
}

/** The same for new parts, by what the instruction calls them. */
function fitsDuyuru({ parcalar, fikraMi }: Duyuru, text: string): boolean {
  const marks = bastakiIsaretler(text);
  if (parcalar.length) return areNumbers(marks, parcalar);
  return !fikraMi || marks[0]?.bicim !== 'a)';
}

/** "birinci ve ikinci fıkraların birinci cümleleri" are two places, each with a sentence of its own. */
function tekYerler(konum: Konum): Konum[] {
  const { etiket, fikra, parca } = konum;
  const names = fikra ? uyeleri(fikra) : [];
  const [, ordinals] = /^(.+) cümle$/.exec(parca ?? '') ?? [];
  const sentences = ordinals ? uyeleri(ordinals) : [];
  // Two paragraphs with one sentence each give 2 and are split. Without a sentence the product is
  // 0, and the place stays whole.
  if (names.length * sentences.length < 2) return [konum];
  const last = fikra?.replace(/^.* /, '') ?? '';
  // Paragraph by paragraph, and within each by sentence: wording is later matched to places by
  // this order.
  return names.flatMap((name) => {
    const own = name.endsWith(last) ? name : `${name} ${last}`;
    return sentences.map((sentence) => ({
      ...konum,
      fikra: own,
      fikraNo: fikraNumaralari(foldChars(own))[0] ?? null,
      parca: `${sentence} cümle`,
      etiket: etiket.replace(fikra ?? '', own).replace(parca ?? '', `${sentence} cümle`),
    }));
  });
}

/** The wording of each place; none when it can't be told which belongs where. */
function metinleriYerlestir(
  work: MaddeIsi,
  named: readonly Konum[],
  metin: YeniMetin,
): YerlesikMetin[] | null {
  const single = named.flatMap(tekYerler);
  // The split counts only if it gives exactly one place for each waiting block, so this has to be
  // read before bloklariAl shortens the queue.
  const places = single.length === work.blokKuyrugu.length ? single : named;
  const [place] = places;
  if ('alinti' in metin) {
    const quoted = work.alintilar[metin.alinti]?.metin;
    // A phrase quoted within the sentence is looked up by its index and leaves the queue alone. It
    // can serve one place only.
    return place && places.length === 1 && quoted ? [{ konum: place, yeniMetin: quoted }] : null;
  }
  const articles = places.length > 1 && places.every(isWholeArticle);
  const { duyuru } = metin;
  const parcalar = duyuru.ne === 'sekil' ? places.flatMap(partLabels) : duyuru.parcalar;
  // This shortens the queue and lowers kalanIstek even if null is returned below; yonergeyiCoz
  // then restores both from its copy. The split list is a new array, so `places !== named` holds
  // whenever it was chosen, even if nothing was split.
  const blocks = bloklariAl(work, { parcalar, cogul: duyuru.cogul || articles || places !== named }).map(
    (block) => block.metin,
  );
  if (!place || !blocks.length) return null;
  if (places.length === 1) return [{ konum: place, yeniMetin: blocks.join('\n') }];
  // Several whole articles may stand in one block, so they are separated before counting.
  const texts = articles
    ? blocks.flatMap((block) => yeniMaddeleriAyir(block).map((found) => found.metin))
    : blocks;
  // Places and texts are paired by position alone, so unequal counts leave the pairing open.
  if (texts.length !== places.length) return null;
  return places.map((konum, index) => ({ konum, yeniMetin: texts[index] ?? '' }));
}

/** Whole new articles say themselves which they are. */
function yeniMaddeler(work: MaddeIsi, hedef: Hedef | null, { cogul }: Duyuru): Degisiklik[] | null {
  // Without part numbers, only the counts decide. With three blocks and one announcement left, a
  // plural takes all three; with two announcements left it takes none, as the border between them
  // is unknown.
  const blocks = bloklariAl(work, { parcalar: [], cogul });
  const articles = blocks.map(({ metin }) => yeniMaddeleriAyir(metin));
  if (!blocks.length || articles.some((found) => !found.length)) return null;
  if (!cogul && articles.flat().length > 1) return null;
  return articles.flat().flatMap(({ madde, metin }) =>
    konumlariKur('', work.baglam, madde).map((konum) => ({
      hedef,
      konum,
      islem: 'ekleme' as const,
      yeniMetin: metin,
      yeniMadde: true,
    })),
  );
}

/** None when a place or its wording can't be told for sure. */
export function degisiklikleriBul(
  work: MaddeIsi,
  statements: readonly Onerme[],
  target: Hedef | null,
): Degisiklik[] | null {
  const { baglam } = work;
  // Keyed by the object itself: statements sharing one Yer get the same places, although the
  // context may have moved on since.
  const known = new Map<Yer, Konum[][]>();
  let hedef = target;

  const placesOf = (yer: Yer | null): Konum[] | null => {
    // A statement without a place of its own takes those of the statement before it; null if there
    // are none to take.
    if (!yer) return baglam.yerler;
    // Read once: what a path leaves out comes from the place before it.
    const paths =
      known.get(yer) ?? (yer.belgeDuzeyi ? [''] : yer.yollar).map((path) => konumlariKur(path, baglam));
    known.set(yer, paths);
    if (paths.some(isUnsure)) return null;
    const places = paths.flat();
    // A place that was itself the object can't serve a following statement, so nothing is kept for
    // it.
    baglam.yerler = yer.hal === 'yalin' ? null : places;
    if (yer.hal === 'yalin') baglam.konum = behindObject(baglam.konum);
    return places;
  };
  const quoted = (id: number) => work.alintilar[id]?.metin ?? null;

  function changesOf(statement: Exclude<Onerme, { islem: 'belge' }>): Degisiklik[] | null {
    const { islem } = statement;
    const duyuru = 'metin' in statement && 'duyuru' in statement.metin ? statement.metin.duyuru : null;
    // Decided before placesOf, so that the statement's place is neither read nor kept in the
    // context: new articles bring their own numbers.
    if (islem === 'ekleme' && duyuru?.ne === 'madde') return yeniMaddeler(work, hedef, duyuru);
    const places = placesOf(statement.yer);
    if (!places?.length) return null;
    const everywhere = (fields: Partial<DegisiklikKarti>) =>
      places.map((konum) => ({ hedef, konum, islem, ...fields }));
    switch (islem) {
      case 'yururlukten_kaldirma':
        return everywhere({});
      case 'ibare_degistirme':
        return everywhere({ eskiIbare: quoted(statement.eski), yeniIbare: quoted(statement.yeni) });
      case 'ibare_cikarma':
        return everywhere({ eskiIbare: quoted(statement.eski) });
      case 'ibare_ekleme': {
        // Compared with null, since 0 is a valid index of a quotation.
        const capaIbare = statement.capa === null ? null : quoted(statement.capa);
        return everywhere({ yeniIbare: quoted(statement.yeni), ibareYeri: statement.ibareYeri, capaIbare });
      }
      default: {
        // Replacement, addition and new headings come here. Their wording is taken first and then
        // checked against the place or the announcement; a mismatch rejects the whole instruction.
        const texts = metinleriYerlestir(work, places, statement.metin);
        if (!texts || (islem === 'ekleme' && statement.yer.belgeDuzeyi)) return null;
        if (islem === 'ekleme' && duyuru && !texts.every(({ yeniMetin }) => fitsDuyuru(duyuru, yeniMetin)))
          return null;
        if (islem === 'degistirme' && !texts.every(({ konum, yeniMetin }) => fits(konum, yeniMetin)))
          return null;
        // A heading is changed only on an article with a key, never on a paragraph.
        if (islem === 'baslik_degistirme' && places.some(({ anahtar, fikra }) => !anahtar || fikra))
          return null;
        const anchor = 'capa' in statement && statement.capa !== null ? quoted(statement.capa) : null;
        const ibareYeri = 'ibareYeri' in statement ? statement.ibareYeri : null;
        return texts.map((text) => ({ hedef, islem, ...text, capaIbare: anchor, ibareYeri }));
      }
    }
  }

  const changes: Degisiklik[] = [];
  for (const statement of statements) {
    if (statement.islem === 'belge') {
      if (statement.atif) {
        hedef = statement.atif.hedef;
        baglam.hedef = hedef;
        if (!hedef) return null;
      }
      // The article and paragraph spoken of so far belong to the previous context, so later paths
      // must not borrow from them.
      baglam.konum = BOS_KONUM;
      baglam.yerler = null;
      continue;
    }
    const found = changesOf(statement);
    // All or nothing: one unclear statement discards the changes already found, and yonergeyiCoz
    // leaves the whole instruction to a person.
    if (!found) return null;
    changes.push(...found);
  }
  return changes;
}
