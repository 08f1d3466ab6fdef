// Support records that say something else than the file at the institution from which they came.
import type { Steps } from '#shared/data/steps.ts';
import type { Db } from '../../db/connection.ts';
import { listKosFiles, listKosSupportLines } from '../../db/stores/tesvik/kosgeb/records.ts';
import { listTkdFiles } from '../../db/stores/tesvik/tubitak/records.ts';
import { kosStates } from '../kosgeb/state.ts';
import { tkdStates } from '../tubitak/state.ts';
import { differenceText } from './support-record.ts';

/** By support, what its record says and what its file. */
export function* outdatedRecords(
  db: Db,
  companyIds: readonly string[],
  today: string,
): Steps<Map<string, string>> {
  // The same filter serves the three lists below, so archived files and support lines take no
  // part.
  const active = { companyIds, statuses: ['aktif'] as const };
  // A file without a support record has nothing to disagree with, so its state isn't worked out at
  // all.
  const recorded = listTkdFiles(db, active).filter(({ supportId }) => supportId !== null);
  const tubitak = yield* tkdStates(db, recorded, today);
  // A line gives its file's id once it has a support record. flatMap spreads arrays only, so the
  // id string goes in whole and the set drops repeats.
  const withRecords = new Set(
    listKosSupportLines(db, active).flatMap(({ supportId, fileId }) => (supportId ? fileId : [])),
  );
  const kosgeb = yield* kosStates(
    db,
    listKosFiles(db, active).filter(({ id }) => withRecords.has(id)),
    today,
  );
  // A TÜBİTAK file has one difference at most, a KOSGEB file one for each outdated line; both take
  // the same shape here.
  const found = [
    ...tubitak.map(({ file: { supportId }, difference }) => ({ supportId, difference })),
    ...kosgeb.flatMap(({ outdated }) =>
      outdated.map(({ line: { supportId }, difference }) => ({ supportId, difference })),
    ),
  ];
  // Null differences drop out. Should two entries share a support id, the later one stays.
  return new Map(
    found.flatMap(({ supportId, difference }) =>
      supportId && difference ? [[supportId, differenceText(difference)] as const] : [],
    ),
  );
}
