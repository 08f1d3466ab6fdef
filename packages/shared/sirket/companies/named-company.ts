import { tellingWords } from '../../text/party-key.ts';

interface NamedCompany {
  id: string;
  name: string;
  taxNo: string | null;
}

/** "Firma Adı:", "Şirket:", "Unvan:" */
const LABEL = /^((firma|sirket|mukellef|isletme) )?((adi|unvani?|ismi) )?/;
const SHORTEST_WORD = 5;

const distinctive = (text: string): string => tellingWords(text).join(' ');

function names(text: string, name: string): boolean {
  if (!name.includes(' '))
    return [text, text.replace(LABEL, '')].some(
      (title) => title === name || (name.length >= SHORTEST_WORD && title.startsWith(`${name} `)),
    );
  return ` ${text} `.includes(` ${name} `) || (text.includes(' ') && name.startsWith(`${text} `));
}

/** The company that a file's title is about, with the text that says so; by the longest name, or by its tax number. */
export function companyNamedIn<Company extends NamedCompany>(
  titles: readonly string[],
  companies: readonly Company[],
): { company: Company; title: string } | null {
  const found = companies.flatMap((company) => {
    const name = distinctive(company.name);
    const taxNo = company.taxNo?.replace(/\D/g, '');
    const byNumber = taxNo && titles.find((title) => title.match(/\d{10,11}/g)?.includes(taxNo));
    const title = byNumber || titles.find((text) => name && names(distinctive(text), name));
    if (!title) return [];
    const length = Math.min(name.length, distinctive(title).length);
    return {
      company,
      title,
      weight: byNumber ? Number.MAX_SAFE_INTEGER : length,
      rest: name.length - length,
    };
  });
  return found.sort((a, b) => b.weight - a.weight || a.rest - b.rest)[0] ?? null;
}
