import { addDays } from '../../dates/iso-date.ts';
import {
  GOREV_KAYNAK_ETIKETLERI,
  GOREV_VARSAYILAN_UFUK_GUN,
  LONGEST_TASK_NOTE,
  LONGEST_TASK_TITLE,
  type TaskSourceScreen,
} from '../../nakit/tasks.ts';

interface Step {
  kaynak: TaskSourceScreen;
  baslik: string;
  ufukGun: number | null;
  vade: string | null;
  sorumluRol: string | null;
  not: string | null;
}

/** Cut at the last whole word that fits. */
function shortened(text: string): string {
  const head = text.slice(0, LONGEST_TASK_TITLE - 1);
  const lastBlank = head.lastIndexOf(' ');
  return `${(lastBlank > LONGEST_TASK_TITLE / 2 ? head.slice(0, lastBlank) : head).trimEnd()}…`;
}

export const taskTitle = (text: string): string =>
  text.length > LONGEST_TASK_TITLE ? shortened(text) : text;

/** What a screen's step says as a task; a text too long for a title stands whole in the note. */
export function taskOfStep(step: Step, today: string): { title: string; dueDate: string; note: string } {
  const tooLong = step.baslik.length > LONGEST_TASK_TITLE;
  const lines = [
    tooLong && `Adım: ${step.baslik}`,
    `Kaynak: ${GOREV_KAYNAK_ETIKETLERI[step.kaynak]}.`,
    step.sorumluRol && `Önerilen sorumlu: ${step.sorumluRol}.`,
    step.not,
  ];
  return {
    title: taskTitle(step.baslik),
    dueDate: step.vade ?? addDays(today, step.ufukGun ?? GOREV_VARSAYILAN_UFUK_GUN[step.kaynak]),
    note: lines.filter(Boolean).join('\n').slice(0, LONGEST_TASK_NOTE),
  };
}
