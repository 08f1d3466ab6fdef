/*
 * Lists the scheduled jobs with a button to run each at once, and below them the latest runs. Both
 * tables are fed by one query, whose output JobsPage divides between Jobs and Runs. Running a job
 * is a mutation in Jobs, and its outcome is announced in a message in addition to what the tables
 * show.
 */
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError, notifyInfo, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { JOB_HEADERS, JobCells } from './job-cells.tsx';
import { jobResultBadge } from './job-texts.ts';

type JobList = OperationOutput<'isler.list'>;

export function JobsPage() {
  // The error notice stands apart from the data, so rows that are already loaded can stay in view
  // below it. The placeholder appears only while there is neither data nor an error.
  const { data, error, refetch } = useApiQuery('isler.list', {});
  return (
    <div className="grid gap-5">
      <PageHeader
        title="Zamanlanmış İşler"
        description="Programın kendiliğinden yaptığı işler; bir işi saatini beklemeden çalıştırabilirsiniz."
      />
      <QueryErrorNotice error={error} what="Zamanlanmış işler" onRetry={refetch} />
      {data ? (
        <>
          <Jobs jobs={data.jobs} />
          <Runs {...data} />
        </>
      ) : (
        !error && <Skeleton className="h-80" />
      )}
    </div>
  );
}

function Jobs({ jobs }: Pick<JobList, 'jobs'>) {
  // One mutation serves all rows. While a job runs every button is disabled, and the jobId in its
  // variables tells which row reads 'Çalışıyor…'.
  const run = useApiMutation('isler.run', {
    onSuccess({ status, message, job }) {
      // Names the job, as the message may appear when the user is looking elsewhere. Without a
      // message the badge's label fills in: a title 'X' with 'basarili' gives 'X: Başarılı'.
      const text = `${job.title}: ${message ?? jobResultBadge(status).label}`;
      // The call can succeed although the job failed, so the status picks the kind of message.
      // What is neither success nor failure, such as 'kismen' or 'atlandi', is told as plain
      // information.
      if (status === 'basarili') notifySuccess(text);
      else if (status === 'hata') notifyError(new Error(text));
      else notifyInfo(text);
    },
    onError: notifyError,
  });
  // The empty heading belongs to the column of buttons, which comes after the shared cells.
  return (
    <PlainTable caption="Zamanlanmış işler" headers={[...JOB_HEADERS, '']} className="bg-surface">
      {jobs.map((job) => (
        <tr key={job.id}>
          <JobCells {...job} />
          <td className="text-right">
            <ActionButton
              size="sm"
              variant="outline"
              permission="edit"
              module="yonetim"
              aria-label={`${job.title}: şimdi çalıştır`}
              disabled={run.isPending}
              onClick={() => run.mutate({ jobId: job.id })}
            >
              {run.isPending && run.variables.jobId === job.id ? 'Çalışıyor…' : 'Şimdi çalıştır'}
            </ActionButton>
          </td>
        </tr>
      ))}
    </PlainTable>
  );
}

/**
 * Needs the jobs as well, because a run carries only the id of its job.
 */
function Runs({ jobs, runs }: JobList) {
  if (!runs.length) return null;
  // A map spares a search through the jobs for each run. A run whose job is no longer listed shows
  // the bare id instead of a title.
  const titles = new Map(jobs.map(({ id, title }) => [id, title]));
  return (
    <section aria-label="Son çalışmalar" className="grid gap-2">
      <h2 className="font-semibold">Son çalışmalar</h2>
      <PlainTable
        caption="İşlerin en yeni çalışmaları"
        headers={['Başlangıç', 'Bitiş', 'İş', 'Sonuç', 'Açıklama']}
        className="bg-surface"
      >
        {runs.map(({ id, jobId, startedAt, finishedAt, status, message }) => (
          <tr key={id}>
            <td className="whitespace-nowrap tabular-nums">{formatDateTime(startedAt)}</td>
            <td className="whitespace-nowrap tabular-nums">{formatDateTime(finishedAt)}</td>
            <th scope="row">{titles.get(jobId) ?? jobId}</th>
            <td>
              <StatusBadge {...jobResultBadge(status)} />
            </td>
            <td className="text-muted">{message}</td>
          </tr>
        ))}
      </PlainTable>
    </section>
  );
}
