// The last days of a call, told as early as a file's reports.
import { addDays } from '#shared/dates/iso-date.ts';
import type { DeadlineStatus } from '#shared/tesvik/destek/program/deadlines.ts';
import { formatDate } from '#shared/text/dates.ts';
import type { DueAlert } from './alerts.ts';

/** A report needs its signatures and the sworn adviser's report, an application its papers. */
export const NOTICE_DAYS = 15;

interface Applying {
  entityTable: 'tkd_files' | 'kos_files';
  file: { id: string; companyId: string; callId: string | null };
  /** What the file is called. */
  name: string;
  deadlines: readonly DeadlineStatus[];
}

/** One for each file: of the next day that is near, else of the last one that has passed. */
export function deadlineAlert({ entityTable, file, name, deadlines }: Applying, today: string): DueAlert[] {
  const open = deadlines
    .filter(
      ({ state, dueOn }) =>
        // A file that names no call may wait for the next one.
        (state === 'gecti' && file.callId !== null) ||
        (state === 'bekliyor' && dueOn <= addDays(today, NOTICE_DAYS)),
    )
    .toSorted((a, b) => (a.dueOn < b.dueOn ? -1 : 1));
  const next = open.find(({ state }) => state === 'bekliyor') ?? open.at(-1);
  if (!next) return [];
  const { label, dueOn, state } = next;
  return [
    {
      kind: 'destek_dosyasi',
      entityTable,
      entityId: file.id,
      companyId: file.companyId,
      dueDate: dueOn,
      severity: state === 'gecti' ? 'kritik' : 'uyari',
      title: `${name}: ${label} için son tarih ${formatDate(dueOn)}`,
      body: [
        ...open.map(({ message }) => message),
        'Yaptıysanız tarihini dosyaya yazın ya da aşamasını güncelleyin.',
      ].join(' '),
    },
  ];
}
