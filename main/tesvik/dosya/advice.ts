// How a support file tells its keeper what is wrong and what comes next.
import { holdsOn } from '#shared/dates/span.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { ownerPrefix } from './owner-prefix.ts';

export const NOTHING_PENDING = 'Kayıtlara göre bekleyen iş yok; kapanış ve izleme tarihlerini takip edin.';

export type Sentence = string | false | null | undefined;
export const said = (sentences: readonly Sentence[]): string[] =>
  sentences.filter((sentence) => typeof sentence === 'string' && sentence !== '').map(String);

interface Edition {
  versionLabel: string;
  effectiveFrom: string | null;
  effectiveTo: string | null;
}

/** The rates and terms of a programme are those of the day of application. */
export const wrongVersion = (version: Edition | undefined, appliedOn: string | null | undefined): Sentence =>
  version &&
  appliedOn &&
  !holdsOn({ from: version.effectiveFrom, to: version.effectiveTo }, appliedOn) &&
  `"${version.versionLabel}" sürümü başvuru gününde (${formatDateTR(appliedOn)}) yürürlükte değildi; oran ve koşullar o günün sürümünden gelir. O sürüm Destek Kataloğunda varsa dosyayı düzenleyip kaydetmeniz yeter, yoksa önce ekleyin.`;

export const isActive = ({ status }: { status: 'aktif' | 'arsiv' }) => status === 'aktif';

export interface FileAdvice {
  companyName: string;
  attention: readonly string[];
  next: readonly string[];
}

/** So many warnings of each file stand in the list's own summary. */
const MOST_WARNINGS = 3;

/** What a list of files says of them, each by its name. Archived ones have no say. */
export function listAdvice<File extends FileAdvice & { file: { status: 'aktif' | 'arsiv' } }>(
  files: readonly File[],
  nameOf: (file: File) => string,
): { attention: string[]; next: string[] } {
  const active = files.filter(({ file }) => isActive(file));
  const ownerOf = ownerPrefix(active, nameOf);
  const told = active.map((state) => {
    const named = (sentence: string) => `${ownerOf(state)}${nameOf(state)}: ${sentence}`;
    const [step] = state.next;
    return {
      attention: state.attention.slice(0, MOST_WARNINGS).map(named),
      next: step && step !== NOTHING_PENDING ? [named(step)] : [],
    };
  });
  return {
    attention: told.flatMap(({ attention }) => attention),
    next: told.flatMap(({ next }) => next),
  };
}
