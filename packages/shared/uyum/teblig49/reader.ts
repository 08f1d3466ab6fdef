// Finds the communique's items in the printed lines of an annual return.
import { sumOf } from '../../analiz/tablolar/lines/sums.ts';
import { D, type Decimal, toMoney } from '../../money/decimal.ts';
import { formatTRY } from '../../text/display.ts';
import { normalizeForSearch } from '../../text/folding.ts';
import { withPlainMinus } from '../../text/numbers.ts';
import { kimlikCikar } from './identity.ts';
import { KALEM_TANIMI } from './items.ts';

/**
 * Accepts an amount only at the end of a line, at its start or after a space, and with two
 * decimals: "750.000,00" and "750000,00" match, "750.000" doesn't. The match includes the space in
 * front, which the label is then cut by.
 */
const TRAILING_AMOUNT = /(?:^|\s)(-?\d{1,3}(?:\.?\d{3})*,\d{2})\s*$/;

interface Row {
  label: string;
  tutar: Decimal;
}

/**
 * A wrapped label stands above its amount, or around an amount that has a line to itself. What stands between two such
 * amounts belongs to the second, which would have no label otherwise.
 */
export function kv49SatirBirlestir(lines: readonly string[]): { rows: Row[]; kalan: string[] } {
  const rows: Row[] = [];
  // Label lines that haven't met an amount yet.
  let pending: string[] = [];
  // The last row if its amount stood alone on a line; it may still take the one line that follows
  // as the rest of its label.
  let waiting: Row | null = null;
  const plain = lines.map(withPlainMinus);
  // True when the amount fills the whole line. Past the last line the default '' gives false, so a
  // closing label line still goes to the row before it.
  const isAmount = (line = '') => TRAILING_AMOUNT.exec(line)?.[0].length === line.length;
  for (const [index, line] of plain.entries()) {
    const [match, amount] = TRAILING_AMOUNT.exec(line) ?? [];
    if (match && amount) {
      const before = line.slice(0, -match.length).trim();
      // "80.000,50" loses its dots and gets a decimal point: 80000.50.
      const row: Row = {
        label: [...pending, before].join(' ').trim(),
        tutar: D(amount.replaceAll('.', '').replace(',', '.')),
      };
      rows.push(row);
      pending = [];
      waiting = before ? null : row;
    } else if (waiting && !isAmount(plain[index + 1])) {
      // Changes the row already in the list. "Serbest Bölgelerde Elde", "750.000,00", "Edilen
      // Kazançlar" thus become one row with the full label.
      waiting.label = `${waiting.label} ${line}`.trim();
      waiting = null;
    } else {
      // Nothing is waiting, or the next line is a lone amount that needs this line as its label.
      waiting = null;
      pending.push(line);
    }
  }
  return { rows, kalan: pending };
}

/** By folded label, the narrower before the wider: the id in the corporate return, then in the income return. */
const LABELS: readonly (readonly [label: RegExp, kv: string, gv?: string])[] = [
  [/yurt ?disi istirak hisse/, 'a2'],
  [/yurt ?disi istirak/, 'a1'],
  [/emisyon prim/, 'a3'],
  [/portfoy isletme|yatirim fon\w* ve ortaklik/, 'a4'],
  [/tasinmaz.*satis|istirak hisse.*satis/, 'a5'],
  [/yurt ?disi.*(insaat|onarim|montaj)/, 'a6'],
  [/sinai mulkiyet/, 'a7', 'g1'],
  [/gemi sicil/, 'a8', 'g2'],
  [/serbest bolge/, 'a9', 'g3'],
  [/teknogirisim|5746.*sermaye deste|sermaye deste.*5746/, 'b5', 'g7'],
  [/sermaye deste|teknokent sermaye/, 'b6', 'g7'],
  [/teknoloji gelistirme bolge/, 'a10', 'g4'],
  [/arastirma altyapi/, 'a11'],
  [/(ar-?ge|tasarim).*5746|5746.*(ar-?ge|tasarim)|tasarim indirim/, 'b2', 'g6'],
  [/ar-?ge indirim/, 'b1', 'g6'],
  [/yazilim|muhendislik|turkiye.?den yurt ?disi|saglik hizmet/, 'b3', 'g5'],
  [/nakdi sermaye/, 'b4'],
  [/yatirim indirim/, 'b7', 'g8'],
  [/istirak kazanc/, 'x1'],
  [/bagis/, 'x2'],
  [/sponsorluk/, 'x3'],
  [/risturn/, 'x4'],
  [/girisim sermayesi fonu/, 'x5'],
];

/**
 * Also compared in itemOf, where it decides between d1 and d2.
 */
const ALWAYS = 'Zarar olsa dahi indirilecek';
const IF_PROFIT = 'Kazancın bulunması halinde indirilecek';
const SECTIONS: readonly (readonly [heading: RegExp, name: string])[] = [
  [/^zarar olsa dahi/, ALWAYS],
  [/^kazancin bulunmasi halinde/, IF_PROFIT],
  [/^(istisna(lar)? ve )?indirimler$/, 'İndirimler'],
];
/** What follows a section that has no total of its own. */
const SECTION_END =
  /^(kar ve ilaveler|cari yila ait zarar|donem safi|mahsup edilecek|vergiye tabi gelir|vergi matrahi)/;

/** Each section with its rows up to its printed total. */
function sectionsOf(lines: readonly string[]) {
  const sections: { bolum: string; lines: string[] }[] = [];
  // The same array as the lines of the latest section, or null outside any section, where lines
  // are discarded.
  let open: string[] | null = null;
  for (const line of lines) {
    const folded = normalizeForSearch(line);
    const hasAmount = TRAILING_AMOUNT.test(line);
    // A heading carries no amount, which keeps a printed row that begins with the same words from
    // opening a section. Column titles are skipped further down, as they would otherwise become
    // part of the first label.
    const bolum = !hasAmount && SECTIONS.find(([heading]) => heading.test(folded))?.[1];
    if (bolum) {
      open = [];
      sections.push({ bolum, lines: open });
    } else if (SECTION_END.test(folded)) open = null;
    else if (!/^(turu?|aciklama|tutari?|\s)+$/.test(folded)) open?.push(line);
  }
  return sections.map(({ bolum, lines: own }) => {
    const { rows } = kv49SatirBirlestir(own);
    // The first row labelled as a total ends the section, and rows behind it are cut off. Without
    // one, the index is -1: all rows are kept and total is undefined.
    const end = rows.findIndex(({ label }) => /\btoplami?\b/.test(normalizeForSearch(label)));
    return { bolum, rows: end < 0 ? rows : rows.slice(0, end), total: rows[end] };
  });
}

/** "(KVK 5/1-e)": of exemptions that sound alike only their clauses tell them apart. */
function clauseOf(text: string): string | null {
  // Lower-casing by Turkish rules keeps ı and i apart and makes "5/1-Ç" equal to "5/1-ç". The
  // lookbehind stops "15/1-a" from being read as article 5.
  const [, article, letter] =
    /(?<!\d)(5|10) ?\/ ?1 ?[-–]? ?(\p{L})(?!\p{L})/u.exec(text.toLocaleLowerCase('tr')) ?? [];
  return letter ? `${article}/1-${letter}` : null;
}
/**
 * Items without such a clause all share the key null; itemOf never looks that key up.
 */
const BY_CLAUSE = new Map([...KALEM_TANIMI.values()].map(({ id, mevzuat }) => [clauseOf(mevzuat), id]));

function itemOf(label: string, bolum: string, gv: boolean): string | undefined {
  // The clauses lead to corporate items only, so they aren't used for an income return.
  const clause = gv ? null : clauseOf(label);
  const own = clause && BY_CLAUSE.get(clause);
  if (own) return own;
  const folded = normalizeForSearch(label);
  // A clause of article 5 that no item has means a different exemption, so its wording isn't
  // tried: "5/1-f" must not become a5 just because it mentions a property sale.
  const known = clause?.startsWith('5/') ? undefined : LABELS.find(([pattern]) => pattern.test(folded));
  // Undefined for an income return when the label exists only in the corporate one.
  if (known) return known[gv ? 2 : 1];
  if (!/\bdiger\b/.test(folded)) return undefined;
  if (gv) return 'gd1';
  return bolum === ALWAYS ? 'd1' : 'd2';
}

/** One company may have several of these rates, each with a base and a tax of its own. */
const REDUCED_RATE = /32 ?\/ ?([678])\b/;

/** The applications stand among the rows that compute the tax. */
function applicationsOf(lines: readonly string[], gv: boolean, generalRate: Decimal | null) {
  // Reads the whole return, not just the sections.
  const rows = kv49SatirBirlestir(lines).rows.filter(({ tutar }) => tutar.greaterThan(0));
  const all = (...patterns: RegExp[]) =>
    rows.filter(({ label }) => patterns.every((pattern) => pattern.test(normalizeForSearch(label))));
  // The base is enough as the amount, since these items have no limit.
  const found: (readonly [string, Row | undefined])[] = [
    [gv ? 'gu1' : 'u2', all(/32 ?\/ ?a\b/, /matrah/)[0]],
  ];
  if (gv) return { found, warnings: [] };
  found.push(['u3', all(/asgari tamamlayici/)[0]]);

  const warnings: string[] = [];
  const clauses = Map.groupBy(all(REDUCED_RATE), ({ label }) => REDUCED_RATE.exec(label)?.[1]);
  for (const [clause, own] of clauses) {
    const named = (pattern: RegExp) => own.filter(({ label }) => pattern.test(normalizeForSearch(label)));
    const [base] = named(/matrah/);
    if (!base) continue;
    const [tax] = named(/hesaplanan/);
    // Leaves out rows already used as base or tax, whose labels may mention the rate too.
    const [rate] = named(/orani?\b/).filter((row) => row !== base && row !== tax);
    // The printed tax is preferred; failing that, it is worked out from the base and the rate.
    const paid = tax?.tutar ?? (rate && base.tutar.times(rate.tutar).div(100));
    // Tax at the general rate minus tax at the reduced one: 2,000,000 at 25% is 500,000, less
    // 400,000 printed, saves 100,000.
    const saved = paid && generalRate && toMoney(base.tutar.times(generalRate).div(100).minus(paid));
    // Without a general rate, or with nothing saved, the user is asked to enter the amount.
    if (saved?.greaterThan(0))
      found.push(['u1', { label: `${base.label}: genel oranla vergi − indirimli vergi`, tutar: saved }]);
    else
      warnings.push(
        `KVK 32/${clause} matrahı (${formatTRY(base.tutar)}) okundu ama vergi indirimi hesaplanamadı; yararlanılan indirimi elle girin.`,
      );
  }
  if (found.some(([id]) => id === 'u1'))
    warnings.push(
      `KVK 32/6-7-8 vergi indirimi %${generalRate} genel oranla hesaplandı; kurumun genel oranı farklıysa tutarı düzeltin.`,
    );
  return { found, warnings };
}

export function beyannameOku(lines: readonly string[], gv: boolean, rates: { genel: Decimal | null }) {
  const bulunan = new Map<string, { tutar: Decimal; kaynaklar: string[] }>();
  const bilinmeyenler: (Row & { bolum: string })[] = [];
  // Several rows may lead to one item: their amounts are added and all labels are kept as sources.
  const add = (id: string, { label, tutar }: Row) => {
    const known = bulunan.get(id);
    bulunan.set(id, {
      tutar: tutar.plus(known?.tutar ?? 0),
      kaynaklar: [...(known?.kaynaklar ?? []), label],
    });
  };
  const sections = sectionsOf(lines);
  for (const { bolum, rows } of sections)
    for (const row of rows.filter(({ tutar }) => !tutar.isZero())) {
      // A negative amount is never matched to an item; it goes to the unknown rows, while zero
      // rows were dropped before.
      const id = row.tutar.greaterThan(0) && itemOf(row.label, bolum, gv);
      if (id) add(id, row);
      else bilinmeyenler.push({ ...row, bolum });
    }
  const applications = applicationsOf(lines, gv, rates.genel);
  for (const [id, row] of applications.found) if (row) add(id, row);

  // Compares the sum of all rows, recognised or not, with the printed total, so an unknown row
  // alone doesn't fail the check.
  const saglamalar = sections.flatMap(({ bolum, rows, total }) => {
    const hesap = sumOf(rows, ({ tutar }) => tutar);
    return total
      ? { bolum, satir: total.label, beklenen: total.tutar, hesap, ok: hesap.equals(total.tutar) }
      : [];
  });
  // Any of these marks the reading as 'eksik'; warnings from the applications don't.
  const doubts = [
    ...(sections.length
      ? []
      : ['Beyannamede istisna ve indirim bölümleri bulunamadı; tutarları elle girin.']),
    ...sections
      .filter(({ rows, total }) => rows.length && !total)
      .map(({ bolum }) => `“${bolum}” bölümünün toplamı bulunamadığı için okuma sağlanamadı.`),
    ...saglamalar
      .filter(({ ok }) => !ok)
      .map(({ bolum }) => `“${bolum}” bölümünde okunan satırlar beyannamedeki toplamı tutmuyor.`),
    ...(bilinmeyenler.length
      ? [`${bilinmeyenler.length} satır tanınmadı; kapsamdaysa ilgili kaleme elle girin.`]
      : []),
  ];
  // cariToplam adds the printed totals, not the rows, and is null when no section printed one.
  return {
    kimlik: kimlikCikar(lines, gv),
    bulunan,
    bilinmeyenler,
    saglamalar,
    kapsamDurumu: doubts.length ? 'eksik' : 'tam',
    cariToplam: saglamalar.length ? sumOf(saglamalar, ({ beklenen }) => beklenen) : null,
    uyarilar: [...doubts, ...applications.warnings],
  };
}
