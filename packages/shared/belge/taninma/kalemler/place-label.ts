import { type ChartAccount, TEKDUZEN_ACCOUNTS } from '../../../analiz/tablolar/chart/accounts.ts';
import { groupOfCode, groupOfHeading, isGroupName, partOfCode, type StatementPart } from './groups.ts';
import { foldLabel, labelKey } from './item-label.ts';

/** Where the reading of a statement stands. */
export interface StatementPlace {
  part: StatementPart | null;
  /** The two-digit group of the last heading or item. */
  group: string | null;
}

export type PlacedLabel =
  | { kind: 'bolum'; part: StatementPart }
  | { kind: 'grup' | 'kalem'; code: string }
  /** A total, or a result that follows from the other lines. */
  | { kind: 'toplam' };

const SECTION_HEADINGS: ReadonlyMap<string, StatementPart> = new Map([
  ['donenvarliklar', 'DONEN'],
  ['duranvarliklar', 'DURAN'],
  ['kisavadeliyabancikaynaklar', 'KVYK'],
  ['kisavadeliyukumlulukler', 'KVYK'],
  ['uzunvadeliyabancikaynaklar', 'UVYK'],
  ['uzunvadeliyukumlulukler', 'UVYK'],
  ['ozkaynaklar', 'OZKAYNAK'],
  ['gelirtablosu', 'GELIR'],
]);

/** "Finansman giderleri öncesi kâr" is none of those costs. */
const TOTAL = /^toplam |toplami?$|\boncesi\b.*\b(kar|zarar)/;
const RESULT =
  /^net satislar$|^(brut( satis)?|faaliyet|esas faaliyet|olagan|donem|donem net|net donem|net|vergi oncesi|vergiden onceki) (kari?|zarari?)(?! vergi)( |$)/;

/** 690 and 692 close the income statement, class 7 stands in none. */
const isStatementAccount = ({ code }: ChartAccount) => /^[1-5]|^6[0-8]|^691/.test(code);

const accountsByLabel = Map.groupBy(TEKDUZEN_ACCOUNTS.filter(isStatementAccount), ({ name }) =>
  labelKey(foldLabel(name)),
);

/** What a printed label is at this place of a statement; none when the chart of accounts doesn't know it. */
export function placeLabel(label: string, { part, group }: StatementPlace): PlacedLabel | null {
  const text = foldLabel(label);
  if (!text) return null;
  const accounts = accountsByLabel.get(labelKey(text)) ?? [];
  // Some groups have an account of the same name below them.
  const ownAccount = accounts.find(({ code }) => groupOfCode(code) === group);
  if (ownAccount) return { kind: 'kalem', code: ownAccount.code };

  const section = SECTION_HEADINGS.get(labelKey(text));
  if (section) return { kind: 'bolum', part: section };
  if (TOTAL.test(text)) return { kind: 'toplam' };

  const account = part ? accounts.find(({ code }) => partOfCode(code) === part) : accounts[0];
  if (account && !isGroupName(text)) return { kind: 'kalem', code: account.code };
  const heading = groupOfHeading(text, part);
  if (heading) return { kind: 'grup', code: heading };
  return RESULT.test(text) ? { kind: 'toplam' } : null;
}
