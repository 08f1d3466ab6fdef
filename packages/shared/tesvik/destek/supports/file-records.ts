// A grant that somebody has typed may stand a second time, in the record that its file at the institution keeps.
import { type BenefitKind, EXCLUDED_DECISIONS, type SupportDecision } from '../support-records.ts';

interface Support {
  id: string;
  companyId: string;
  title: string;
  benefitKind: BenefitKind;
  decision: SupportDecision;
  amountMinor: number | null;
  projectId: string | null;
  programId: string | null;
  status: 'aktif' | 'arsiv';
}

/** The supports whose record an institution's file keeps. A TÜBİTAK file holds all that its programme gives the project. */
export interface FileRecords {
  tubitak: ReadonlySet<string>;
  kosgeb: ReadonlySet<string>;
}

export interface RecordedTwice<Row> {
  typed: Row;
  ofFile: Row;
  /** Else it only looks like it. */
  isCertain: boolean;
}

export function recordedTwice<Row extends Support>(
  supports: readonly Row[],
  { tubitak, kosgeb }: FileRecords,
): RecordedTwice<Row>[] {
  const counting = supports.filter(
    ({ status, decision, amountMinor }) =>
      status === 'aktif' && amountMinor !== null && !EXCLUDED_DECISIONS.includes(decision),
  );
  const keptByFile = ({ id }: Row) => tubitak.has(id) || kosgeb.has(id);
  const kept = Map.groupBy(counting.filter(keptByFile), ({ companyId }) => companyId);
  return counting
    .filter((support) => !keptByFile(support))
    .flatMap((typed) => {
      const alike = (kept.get(typed.companyId) ?? []).filter(
        ({ benefitKind }) => benefitKind === typed.benefitKind,
      );
      const ofProject = alike.filter(({ projectId }) => projectId !== null && projectId === typed.projectId);
      const certain = ofProject.find(
        ({ id, programId }) => tubitak.has(id) && programId !== null && programId === typed.programId,
      );
      if (certain) return { typed, ofFile: certain, isCertain: true };
      const likely =
        ofProject.find(({ programId }) => typed.programId === null || programId === typed.programId) ??
        alike.find(
          ({ programId, amountMinor }) =>
            programId !== null && programId === typed.programId && amountMinor === typed.amountMinor,
        );
      return likely ? { typed, ofFile: likely, isCertain: false } : [];
    });
}
