import { cellText, type SheetData } from '../../../sheets/sheet.ts';
import { foldChars } from '../../../text/folding.ts';

interface ProgramSignature {
  name: string;
  pattern: RegExp;
}

/**
 * Names that accounting programs write into the sheet name, the title or the headings of their exports. A word
 * that companies also have in their names counts only together with the product.
 */
export const PROGRAM_SIGNATURES: readonly ProgramSignature[] = [
  { name: 'Luca', pattern: /\bluca\b/ },
  { name: 'Zirve', pattern: /\bzirve (yazilim|musavir|ticari|finansman|nova|mali)/ },
  { name: 'GMS.NET (MikroKom)', pattern: /\b(gms ?net|mikrokom)\b/ },
  { name: 'Netsis', pattern: /\bnetsis\b/ },
  { name: 'Logo', pattern: /\blogo (tiger|go\b|netsis|isbasi|yazilim|muhasebe)|\blks\b/ },
  { name: 'Mikro', pattern: /\bmikro (yazilim|fly|jump|run|muhasebe)/ },
  { name: 'ETA', pattern: /\beta (sql|bilgisayar|muhasebe|v ?\d)/ },
  { name: 'Orka', pattern: /\borka (sql|yazilim|muhasebe|offline)/ },
  { name: 'Akınsoft', pattern: /\b(akinsoft|wolvox)\b/ },
  { name: 'Datasoft', pattern: /\bdatasoft\b/ },
  { name: 'SAP', pattern: /\bsap (erp|r 3|s 4hana|business one)/ },
];

/** Titles stand above the headings, and some programs sign right below them. */
const ROWS_BELOW_HEADER = 2;

export function detectProgram({ name, rows }: SheetData, headerRowNo: number): string | null {
  const cells = rows.slice(0, headerRowNo + ROWS_BELOW_HEADER).flatMap((row) => row.map(cellText));
  const signature = foldChars([name, ...cells].filter(Boolean).join(' ')).replace(/[^a-z0-9]+/g, ' ');
  return PROGRAM_SIGNATURES.find(({ pattern }) => pattern.test(signature))?.name ?? null;
}
