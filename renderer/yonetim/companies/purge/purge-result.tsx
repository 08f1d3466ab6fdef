/*
 * Reports how a run of deletions ended: the failure, if there is one, and then a section for each
 * company that was deleted, with its record count, its backup path and the report files that stay
 * on the disk.
 */
import { Notice } from '#kit/form/notice.tsx';
import { formatInteger } from '#shared/text/display.ts';
import type { FinishedPurge } from './run-purge.ts';

interface Props {
  finished: readonly FinishedPurge[];
  /**
   * Can stand together with finished companies: when a run stops halfway, the user still sees
   * which ones are gone and where their backups lie.
   */
  failure: string | null;
}

/** What was deleted and where its backup lies. */
export function PurgeResult({ finished, failure }: Props) {
  // The paths may break at any character, since a long one without spaces would run out of the
  // window.
  return (
    <div className="grid gap-5">
      {failure && <Notice tone="danger">{failure}</Notice>}
      {finished.map(({ id, label, deletedRecords, backup, reportFiles }) => (
        <section key={id} aria-label={label} className="grid gap-1">
          <h3 className="font-semibold">{label}</h3>
          <p>{`Şirket ve ${formatInteger(deletedRecords)} kaydı silindi.`}</p>
          <p className="text-muted text-sm">
            Yedek: <span className="break-all text-ink">{backup.path}</span>
          </p>
          {reportFiles.length > 0 && (
            <div className="text-muted text-sm">
              Yerinde kalan rapor dosyaları:
              <ul className="grid list-disc gap-0.5 pl-5">
                {reportFiles.map((path) => (
                  <li key={path} className="break-all">
                    {path}
                  </li>
                ))}
              </ul>
            </div>
          )}
        </section>
      ))}
    </div>
  );
}
