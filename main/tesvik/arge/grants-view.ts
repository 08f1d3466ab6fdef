/*
 * Builds the view in which grants allocated to research expenses are set against the deduction
 * base. Expenses with their grants go through reconcileGrants, which gives rows, totals and
 * issues; unallocated grants and allocation conflicts are read beside them and feed the attention
 * list. Headline, totals and next steps speak of all rows, while the rows sent, and the search for
 * archived decisions, keep to the page that begins at offset.
 */
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import { type argeIndMutabakat, MOST_EXPENSES_AT_ONCE } from '#shared/contracts/tesvik/arge/views.ts';
import { grantGap } from '#shared/tesvik/arge/base-gaps.ts';
import { reconcileGrants } from '#shared/tesvik/arge/grants.ts';
import { formatInteger, formatMoneyMinor } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import { listUnsharedGrants } from '../../db/stores/tesvik/arge/expenses.ts';
import { listArchivedGrantEffects, listResearchProjects } from '../../db/stores/tesvik/arge/records.ts';
import { listDestekProjects } from '../../db/stores/tesvik/destek/projects.ts';
import { allocationIssues } from '../destek/allocation-data.ts';
import { loadGrantedExpenses } from './expense-context.ts';

/** Beyond these a list of sentences is only counted. */
const MOST_MESSAGES = 10;

/**
 * Thirteen messages give the first ten and a line that 3 more wait, eleven entries in all; ten or
 * fewer come back whole as a copy.
 */
const firstOf = (messages: readonly string[]): string[] =>
  messages.length > MOST_MESSAGES
    ? [
        ...messages.slice(0, MOST_MESSAGES),
        `${formatInteger(messages.length - MOST_MESSAGES)} uyarı daha var; satırlardan izleyin.`,
      ]
    : [...messages];

export function buildMutabakatView(
  db: Db,
  { companyId, projectId, offset }: InputOf<typeof argeIndMutabakat>,
  today: string,
): ResultOf<typeof argeIndMutabakat> {
  const expenses = loadGrantedExpenses(db, companyId, projectId);
  const projects = listDestekProjects(db, { companyIds: [companyId] });
  const codes = new Map(projects.map(({ id, code }) => [id, code]));
  const codeOf = new Map(expenses.map((expense) => [expense.id, codes.get(expense.projectId) ?? '—']));
  const { rows, totals, issues } = reconcileGrants(expenses);
  const ofResearch = new Set(listResearchProjects(db, companyId).map((link) => link.projectId));
  // Grants of projects without a research link are dropped, since the warnings below speak of the
  // research deduction's base.
  const unshared = listUnsharedGrants(db, { companyId, projectId }).filter((grant) =>
    ofResearch.has(grant.projectId),
  );
  // Conflicts matter here where the source is an expense or an asset: a key such as gider:12 or
  // varlik:7 stays, other kinds fall out.
  const conflicts = allocationIssues(db, { companyIds: [companyId], projectId }).filter(({ sourceKey }) =>
    /^(gider|varlik):/.test(sourceKey),
  );
  const blocking = conflicts.filter(({ severity }) => severity === 'engel');
  const serious = issues.filter(({ severity }) => severity !== 'bilgi').map(({ message }) => message);
  const open = totals.unknownDifferenceCount;
  const page = rows.slice(offset, offset + MOST_EXPENSES_AT_ONCE);
  // Gives the allocation ids of this page's lines that have no effect row: flatMap drops the empty
  // array and keeps the bare id.
  const undecided = page.flatMap(({ lines }) =>
    lines.flatMap(({ allocationId, effectRowId }) => (effectRowId ? [] : allocationId)),
  );
  // An archived decision goes along with its id and version, the pair by which a stored record is
  // edited instead of a second one being written.
  const archived = new Map(
    listArchivedGrantEffects(db, undecided).map(({ allocationId, id, version }) => [
      allocationId,
      { id, version },
    ]),
  );
  return {
    asOf: today,
    headline: rows.length
      ? `${formatInteger(rows.length)} giderde toplam ${formatMoneyMinor(totals.allocatedMinor)} hibe tahsisi var; indirim tabanında kesinleşmiş fark ${formatMoneyMinor(totals.baseDifferenceMinor)}${open ? `, ${formatInteger(open)} giderde fark belirsiz` : ''}.`
      : unshared.length
        ? `Onaylı ${formatInteger(unshared.length)} hibe giderlere tahsis edilmemiş; indirim tabanına etkisi belli değil.`
        : 'Ar-Ge giderlerine tahsis edilmiş hibe yok; indirim tabanı hibeden etkilenmiyor.',
    attention: [
      ...(blocking[0]
        ? [
            `${blocking.length} gider kaynağını aşan ya da birlikte kullanılamayan tahsis var: ${blocking[0].message}`,
          ]
        : []),
      ...firstOf([...serious, ...unshared.map((grant) => grantGap(grant).note)]),
    ],
    next: nextOf(blocking.length, totals.unverifiedLineCount, rows.length),
    total: rows.length,
    offset,
    rows: page.map((row) => ({
      ...row,
      projectCode: codeOf.get(row.expenseId) ?? '—',
      lines: row.lines.map((line) => ({
        ...line,
        archivedEffect: archived.get(line.allocationId) ?? null,
      })),
    })),
    totals,
    issues: issues.slice(0, MOST_EXPENSES_AT_ONCE),
    allocationIssues: conflicts.slice(0, MOST_EXPENSES_AT_ONCE),
    projects: projects.map(({ id, code, title }) => ({ id, code, title })),
  };
}

/**
 * Gives the steps whose count calls for them, conflicts first. With no conflict, no open decision
 * and at least one row, the two standing reminders come instead.
 */
function nextOf(blocking: number, undecided: number, rows: number): string[] {
  // A zero count leaves 0 in the list and !rows may leave false, hence the filter by type. With 0
  // blocking, 2 undecided and 5 rows the list is 0, a text and false, and one step remains.
  const steps = [
    blocking && 'Tahsisler ve Çakışma Kontrolü ekranında kaynağı aşan tahsisleri düzeltin.',
    undecided &&
      'Her hibe tahsisi için "indirim tabanına etki" kararını dayanağıyla yazın (kanun / karar maddesi, belge sürümü); karar yazılana kadar etkilenen giderlerin tabanı hesaplanmaz.',
    !rows &&
      'Hibe tahsisi yok; Tahsisler ve Çakışma Kontrolü ekranından giderleri hibelere paylaştırdığınızda burada görünür.',
  ].filter((step) => typeof step === 'string');
  return steps.length
    ? steps
    : [
        'Hibe kararı ya da tahsisi değiştiğinde kayıtları güncelleyin.',
        'Hibeyi pasifte özel bir fon hesabında tutun; vergilenmez. Beş yıl içinde sermayeye eklemek dışında çekilirse vergisi aranır (5746 sayılı Kanun md. 3/7).',
      ];
}
