import { areOneFirm, tellingWords } from '../../text/party-key.ts';

interface NamedCompany {
  id: string;
  name: string;
  taxNo: string | null;
}

/** "Firma Adı:", "Şirket:", "Unvan:" */
const LABEL = /^((firma|sirket|mukellef|isletme) )?((adi|unvani?|ismi) )?/;
const SHORTEST_WORD = 5;
/** "Ankara Şubesi" is a place of any company's. */
const PLACE = /^(sube|santiye)(si)?\b/;
/** Whoever made a list, its accountant for instance, isn't whose it is. */
const MADE_BY = /^(hazirlayan|duzenleyen)\b/;

const distinctive = (text: string): string => tellingWords(text).join(' ');

function names(text: string, name: string): boolean {
  if (!name.includes(' '))
    return [text, text.replace(LABEL, '')].some(
      (title) =>
        title === name ||
        (name.length >= SHORTEST_WORD &&
          title.startsWith(`${name} `) &&
          !PLACE.test(title.slice(name.length + 1))),
    );
  return ` ${text} `.includes(` ${name} `) || (text.includes(' ') && name.startsWith(`${text} `));
}

interface Weighed {
  weight: number;
  rest: number;
}
const byWeight = (a: Weighed, b: Weighed): number => b.weight - a.weight || a.rest - b.rest;

/** The part of a title that shortens a name word by word: “Firma: EGE CAM MOB. LTD.” for Ege Cam Mobilya. */
function shortened(text: string, name: string): string {
  const [words, own] = [text.split(' '), name.split(' ')];
  const part = words.slice(words.indexOf(own[0] ?? ''));
  return part.length > 1 && areOneFirm(part, own) ? part.join(' ') : '';
}

/**
 * The company that a file's titles are about, with the text that says so; by its tax number or the longest name. One title
 * for the company that is expected is enough: a branch, a street or a customer in another may be called like a client.
 */
export function companyNamedIn<Company extends NamedCompany>(
  titles: readonly string[],
  companies: readonly Company[],
  expected?: Company,
): { company: Company; title: string } | null {
  const known = companies.map((company) => ({
    company,
    name: distinctive(company.name),
    taxNo: company.taxNo?.replace(/\D/g, ''),
  }));
  const found = titles.flatMap((title) => {
    const text = distinctive(title);
    if (MADE_BY.test(text)) return [];
    const numbers = title.match(/\d{10,11}/g);
    const named = known.flatMap(({ company, name, taxNo }) => {
      if (taxNo && numbers?.includes(taxNo))
        return { company, title, weight: Number.MAX_SAFE_INTEGER, rest: 0 };
      const part = name && (names(text, name) ? text : company === expected ? shortened(text, name) : '');
      const weight = Math.min(name.length, part.length);
      return weight ? { company, title, weight, rest: name.length - weight } : [];
    });
    return named.sort(byWeight)[0] ?? [];
  });
  return found.find(({ company }) => company === expected) ?? found.sort(byWeight)[0] ?? null;
}
