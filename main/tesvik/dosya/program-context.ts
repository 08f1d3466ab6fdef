// What a support file's programme, version and call say, read from the catalogue; nothing here is written.
import type { ProgramBaglami } from '#shared/contracts/tesvik/dosya/shared-parts.ts';
import { type DeadlineKind, splitCodes } from '#shared/tesvik/destek/catalogue.ts';
import { programCardState } from '#shared/tesvik/destek/program/card-state.ts';
import { benefitNatureOf, cardSourceState, latestCall } from '#shared/tesvik/destek/program/cards.ts';
import { type DeadlineStatus, deadlineStatuses } from '#shared/tesvik/destek/program/deadlines.ts';
import { missingSourcesOf } from '#shared/tesvik/destek/program/sources.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { destekCalls, destekPrograms, destekProgramVersions } from '../../db/schema/index.ts';
import {
  type DestekCallRow,
  type DestekProgramDocRow,
  type DestekProgramRow,
  type DestekProgramVersionRow,
  listDestekCallDeadlines,
  listDestekCalls,
  listDestekProgramDocs,
} from '../../db/stores/tesvik/destek/catalogue.ts';
import { termsOf } from '../destek/kartlar/readers.ts';
import type { CatalogRefs } from '../destek/refs.ts';

/** When the file did what a deadline asks for. */
export type DoneDates = Readonly<Partial<Record<DeadlineKind, string | null>>>;

/** The version that a file names. None is guessed: a rate would otherwise rest on the wrong document. */
export const pickVersion = (db: Db, versionId: string | null): DestekProgramVersionRow | undefined =>
  versionId ? findById({ db }, destekProgramVersions, versionId) : undefined;

/**
 * Without a version the codes are split from null, so callers need no check of their own.
 */
export const expenseClassesOf = (version: DestekProgramVersionRow | undefined): string[] =>
  splitCodes(version?.expenseTypes ?? null);

/**
 * Without a version there is nothing to look up, and the list is empty. Archived documents are
 * left out.
 */
export const documentsOf = (db: Db, version: DestekProgramVersionRow | undefined): DestekProgramDocRow[] =>
  version ? listDestekProgramDocs(db, { versionId: version.id, statuses: ['aktif'] }) : [];

/** A call that names no last day for the application takes it until it closes. */
function deadlinesOfCall(
  db: Db,
  { id: callId, closesOn }: DestekCallRow,
  done: DoneDates,
  today: string,
): DeadlineStatus[] {
  // Archived deadlines don't count as named, so a call whose application deadline is archived
  // falls back on its closing day.
  const named = listDestekCallDeadlines(db, { callId, statuses: ['aktif'] });
  // The closing day stands in only where no active deadline is of the kind 'basvuru'. With
  // closesOn 2025-03-31 and no such deadline, one due 2025-03-31 is added; with one due
  // 2025-03-15, that date alone stays and the closing day isn't shown beside it.
  const closing =
    closesOn && !named.some(({ kind }) => kind === 'basvuru')
      ? [{ kind: 'basvuru' as const, dueOn: closesOn }]
      : [];
  // A kind missing from the done dates counts as not done. The date is looked up by kind, so two
  // deadlines of one kind share it.
  return deadlineStatuses(
    [...named, ...closing].map(({ kind, dueOn }) => ({ kind, dueOn, doneOn: done[kind] ?? null })),
    today,
  );
}

/**
 * The rows as the file names them, next to what is shown of them. The call here can be undefined
 * while the context still tells the deadlines and state of another call.
 */
export interface FileProgram {
  program: DestekProgramRow | undefined;
  version: DestekProgramVersionRow | undefined;
  call: DestekCallRow | undefined;
  context: ProgramBaglami | null;
}

/**
 * Everything hangs on the programme: version and call are read only once it is found, and the
 * context is null without it. A missing version or call leaves the context in place with nulls,
 * empty lists or defaults.
 */
export function programContext(
  db: Db,
  { programId, versionId, callId }: CatalogRefs,
  done: DoneDates,
  today: string,
): FileProgram {
  const program = programId ? findById({ db }, destekPrograms, programId) : undefined;
  if (!program) return { program, version: undefined, call: undefined, context: null };
  const version = pickVersion(db, versionId);
  const call = callId ? findById({ db }, destekCalls, callId) : undefined;
  // When the file names no call, or one that isn't found, the programme's latest active call as of
  // today serves for state and deadlines. It isn't returned as the file's call, so nobody mistakes
  // it for a choice that was made.
  const shownCall =
    call ??
    latestCall(listDestekCalls(db, { programId: program.id, statuses: ['aktif'] }), today) ??
    undefined;
  // A missing version counts as a missing source itself, so the card can't appear fully sourced
  // when the file names none.
  const missingSources = version ? missingSourcesOf(version) : ['sürüm kaydı'];
  return {
    program,
    version,
    call,
    context: {
      programCode: program.code,
      programName: program.name,
      institution: program.institution,
      versionLabel: version?.versionLabel ?? null,
      officialUrl: version?.officialUrl ?? null,
      sourceState: cardSourceState(version?.verification ?? 'dogrulanmali', missingSources),
      missingSources,
      state: programCardState({ programStatus: program.programStatus, call: shownCall ?? null, today }),
      documents: documentsOf(db, version),
      deadlines: shownCall ? deadlinesOfCall(db, shownCall, done, today) : [],
      expenseClasses: expenseClassesOf(version),
      benefitNature: benefitNatureOf(termsOf(db, version)),
    },
  };
}
