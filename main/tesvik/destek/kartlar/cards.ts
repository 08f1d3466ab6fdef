/*
 * Builds the programme cards of the catalogue for one given day. buildCards reads each list once,
 * groups the rows in memory by programme, version or call, and puts a card together for each
 * programme from these groups. readCards takes today's date from the context, has all cards built,
 * then narrows them by institution and applicant type. Nothing is written here.
 */
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import type {
  destekKatalogKartlar,
  ProgramKarti,
  SurumKarti,
} from '#shared/contracts/tesvik/destek/catalogue-entries.ts';
import { splitCodes } from '#shared/tesvik/destek/catalogue.ts';
import { programCardState } from '#shared/tesvik/destek/program/card-state.ts';
import {
  applicantTypesOf,
  benefitNatureOf,
  cardSourceState,
  cardWarnings,
  hasApplicantType,
  institutionGroupOf,
  latestCall,
  summarizeCards,
} from '#shared/tesvik/destek/program/cards.ts';
import { deadlineStatuses } from '#shared/tesvik/destek/program/deadlines.ts';
import type { Db } from '../../../db/connection.ts';
import {
  type DestekCallDeadlineRow,
  type DestekTierRuleRow,
  listDestekCallDeadlines,
  listDestekCalls,
  listDestekProgramCriteria,
  listDestekProgramDocs,
  listDestekPrograms,
  listDestekProgramTerms,
  listDestekProgramTiers,
  listDestekProgramVersions,
  listDestekTierRules,
} from '../../../db/stores/tesvik/destek/catalogue.ts';
import { type HandlerContext, todayOf } from '../../../router/context.ts';
import { callDto, versionDto } from '../catalogue-data.ts';
import { shownStatuses } from '../projects.ts';

/**
 * The code lists are stored as text and split for the card: '1507; 1511' becomes ['1507', '1511'].
 */
const tierRuleDto = (rule: DestekTierRuleRow): SurumKarti['tierRule'] => ({
  ...rule,
  excludedProgramCodes: splitCodes(rule.excludedProgramCodes),
  supplierOnlyProgramCodes: splitCodes(rule.supplierOnlyProgramCodes),
});

/** A deadline of the catalogue is nobody's: it is never done, only due or past. */
const deadlineDtos = (deadlines: readonly DestekCallDeadlineRow[], today: string) =>
  deadlines.flatMap((deadline) =>
    deadlineStatuses([{ ...deadline, doneOn: null }], today).map(({ daysLeft, message }) => ({
      ...deadline,
      daysLeft,
      message,
    })),
  );

/**
 * Groups the rows once and gives back a lookup, so a card need not search the whole list. A
 * version without rows gets an empty list, never undefined.
 */
const byVersion = <Row extends { versionId: string }>(rows: readonly Row[]) => {
  const groups = Map.groupBy(rows, ({ versionId }) => versionId);
  return (versionId: string) => groups.get(versionId) ?? [];
};

/** Each list is read once for all programmes. */
function readDetails(db: Db, includeArchived: boolean) {
  const shown = { statuses: shownStatuses(includeArchived) };
  // Deadlines hang on a call, not on a version, so they are grouped by another key than the rest.
  const deadlines = Map.groupBy(listDestekCallDeadlines(db, shown), ({ callId }) => callId);
  return {
    tierRules: byVersion(listDestekTierRules(db, shown)),
    tiers: byVersion(listDestekProgramTiers(db, shown)),
    documents: byVersion(listDestekProgramDocs(db, shown)),
    criteria: byVersion(listDestekProgramCriteria(db, shown)),
    terms: byVersion(listDestekProgramTerms(db, shown)),
    deadlines: (callId: string) => deadlines.get(callId) ?? [],
  };
}

/**
 * One status filter goes to all the lists, so programmes, versions, calls and details agree on
 * whether archived rows are shown.
 */
export function buildCards(db: Db, includeArchived: boolean, today: string): ProgramKarti[] {
  const shown = { statuses: shownStatuses(includeArchived) };
  const details = readDetails(db, includeArchived);
  const versions = Map.groupBy(listDestekProgramVersions(db, shown), ({ programId }) => programId);
  const calls = Map.groupBy(listDestekCalls(db, shown), ({ programId }) => programId);

  return listDestekPrograms(db, shown).map((program) => {
    const ownVersions = versions.get(program.id) ?? [];
    const ownCalls = calls.get(program.id) ?? [];
    // A call outlives its version, and may have none: then it stands with the latest.
    const isListed = (versionId: string | null) => ownVersions.some(({ id }) => id === versionId);
    // The first version counts as the latest, so this rests on the order in which the store lists
    // them. A call that names no version, or one that isn't listed, goes to position 0: with 2026
    // archived and hidden, its call stands under 2027. A programme with no listed version shows no
    // calls, though they still decide its state.
    const versionCards = ownVersions.map((row, position): SurumKarti => {
      const version = versionDto(row);
      const rules = details.tierRules(row.id);
      // Archived rules may be in the list too. The active one wins wherever it stands; without one
      // the first is shown, and with no rule at all the card gets null.
      const rule = rules.find(({ status }) => status === 'aktif') ?? rules[0];
      return {
        version,
        sourceState: cardSourceState(row.verification, version.missingSources),
        tierRule: rule ? tierRuleDto(rule) : null,
        tiers: details.tiers(row.id),
        documents: details.documents(row.id),
        criteria: details.criteria(row.id),
        terms: details.terms(row.id),
        calls: ownCalls
          .filter(({ versionId }) => versionId === row.id || (position === 0 && !isListed(versionId)))
          .map((call) => ({
            call: callDto(call, program, today),
            deadlines: deadlineDtos(details.deadlines(call.id), today),
          })),
      };
    });
    // The state looks at all calls of the programme, whatever version they name. The nature of the
    // benefit rests on active terms only, even when archived ones are shown.
    const card = {
      program,
      institutionGroup: institutionGroupOf(program),
      applicantTypes: applicantTypesOf(...ownVersions),
      state: programCardState({
        programStatus: program.programStatus,
        call: latestCall(ownCalls, today),
        today,
      }),
      versions: versionCards,
      benefitNature: benefitNatureOf(
        versionCards.flatMap(({ terms }) => terms.filter(({ status }) => status === 'aktif')),
      ),
    };
    // The warnings are drawn from the assembled card, so they come last.
    return { ...card, warnings: cardWarnings(card) };
  });
}

export function readCards(
  { includeArchived, institutionGroup, applicantType }: InputOf<typeof destekKatalogKartlar>,
  ctx: HandlerContext,
): ResultOf<typeof destekKatalogKartlar> {
  // Read once and passed on, so the call states, the days left and asOf speak of the same day.
  const today = todayOf(ctx);
  const every = buildCards(ctx.db, includeArchived, today);
  // A filter that isn't given lets every card through; with both given, a card must meet both.
  const cards = every.filter(
    (card) =>
      (!institutionGroup || card.institutionGroup === institutionGroup) &&
      (!applicantType || hasApplicantType(card.applicantTypes, applicantType)),
  );
  // The summary covers the filtered cards, but the applicant types come from all of them: picking
  // one type must not empty the list from which another is picked. They are sorted by Turkish
  // rules.
  return {
    asOf: today,
    ...summarizeCards(cards),
    cards,
    applicantTypes: applicantTypesOf(
      ...every.flatMap(({ versions }) => versions.map(({ version }) => version)),
    ).toSorted((a, b) => a.localeCompare(b, 'tr')),
  };
}
