/*
 * Creates a task or edits an existing one in a drawer form. A given `task` means editing;
 * otherwise `preset` may fill in what the opening screen already knows. Initial values come from
 * the task, then the preset, then defaults such as today's date. The link to another record has no
 * field of its own and travels beside the form values.
 */
import { todayLocal } from '#kit/fields/today.ts';
import { labelOptions } from '#kit/form/label-options.ts';
import { useNakitLookups, useNakitScope } from '#kit/session/nakit-scope.ts';
import { seesCompany } from '#shared/contracts/colleague.ts';
import type { Task } from '#shared/contracts/nakit/task.ts';
import { TASK_PRIORITIES, TASK_PRIORITY_LABELS } from '#shared/nakit/tasks.ts';
import { useApiMutation } from '../../app/api/hooks.ts';
import { useAppContext } from '../../app/context/app-context.ts';
import { type DrawerFrame, NOTE_FIELD, TextForm } from '../common/text-form.tsx';

interface Props extends DrawerFrame {
  /**
   * Null and undefined both mean a new task.
   */
  task?: Task | null;
  /** What the screen that opens the form knows of a new task. */
  preset?: Partial<Pick<Task, 'companyId' | 'title' | 'dueDate' | 'linkedTable' | 'linkedId'>>;
}

export function GorevFormu({ task, preset, ...frame }: Props) {
  const { companyId, companyName } = useNakitScope();
  const { companies } = useAppContext();
  const { users } = useNakitLookups();
  const create = useApiMutation('tasks.create');
  const update = useApiMutation('tasks.update');
  // A task takes the place of the preset as a whole; the two are not merged.
  const known = task ?? preset;
  // Kept apart from the fields so that `build` can send the link back unchanged with each save.
  const link = { linkedTable: known?.linkedTable, linkedId: known?.linkedId };
  // The company of an existing task is taken as it is: one without a company starts blank and does
  // not pick up the company now selected on the screen. For a new task the preset comes first,
  // then that selection. The company is locked when the task came from a source screen or is
  // linked to a record.
  return (
    <TextForm
      {...frame}
      title={task ? 'Görevi düzenle' : 'Görev ekle'}
      context={task?.linkedLabel ?? undefined}
      successMessage="Görev kaydedildi."
      initial={{
        title: known?.title ?? '',
        companyId: (task ? task.companyId : (preset?.companyId ?? companyId)) ?? '',
        assigneeUserId: task?.assigneeUserId ?? '',
        dueDate: known?.dueDate ?? todayLocal(),
        priority: task?.priority ?? 'normal',
        note: task?.note ?? '',
      }}
      fields={[
        { key: 'title', label: 'Görev', kind: 'text', required: true, wide: true },
        {
          key: 'companyId',
          label: 'Şirket',
          kind: 'select',
          emptyLabel: 'Şirketsiz (herkes görür)',
          options: companies.map(({ id }) => ({ value: id, label: companyName(id) })),
          disabled: Boolean(task?.sourceScreen ?? link.linkedId),
        },
        {
          key: 'assigneeUserId',
          label: 'Sorumlu',
          kind: 'select',
          emptyLabel: 'Atanmadı',
          options: users.map(({ id, displayName }) => ({ value: id, label: displayName })),
          // Ties the assignee to the chosen company: a user fits if `seesCompany` accepts them for
          // it. A blank company is passed as null, the form's way of saying that the task belongs
          // to none. `build` makes the same conversion before sending, and looks the priority up
          // in the list to turn plain text back into the typed value.
          fits: (option, { companyId: of }) =>
            users.some((user) => user.id === option && seesCompany(user, of ? String(of) : null)),
        },
        { key: 'dueDate', label: 'Vade', kind: 'date', required: true },
        { key: 'priority', label: 'Öncelik', kind: 'select', options: labelOptions(TASK_PRIORITY_LABELS) },
        NOTE_FIELD,
      ]}
      build={(values) => ({
        ...values,
        ...link,
        companyId: values.companyId || null,
        priority: TASK_PRIORITIES.find((priority) => priority === values.priority),
      })}
      mutate={(fields) =>
        task
          ? update.mutateAsync({ ...fields, id: task.id, version: task.version })
          : create.mutateAsync(fields)
      }
    />
  );
}
