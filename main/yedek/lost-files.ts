/*
 * Raises and closes alerts about uploaded files that the file store no longer finds whole. A
 * backup passes in the keys of the files it found lost, while the scanner passes in the keys kept
 * in the alerts' `causes`; both go through the same check. Lost files become documents, documents
 * are grouped by table and company, and each group ends as one alert.
 */
import { formatInteger } from '#shared/text/display.ts';
import type { AlertScanner } from '../bildirim/alert-service.ts';
import { upsertAlert } from '../bildirim/raise.ts';
import { REMINDED_AFTER_DAYS } from '../bildirim/scanners/texts.ts';
import type { RepoContext } from '../db/history/save.ts';
import { listWatchedAlerts, type NewAlert, resolveAlerts } from '../db/stores/bildirim/alerts.ts';
import { listDocumentsOfFiles } from '../db/stores/musteri/customer-documents.ts';
import { listUploadedFilesByKey, type UploadedFileRow } from '../db/stores/uploaded-files.ts';
import { type FileStore, HOW_IT_COMES_BACK } from '../files/file-store.ts';

const KIND = 'belge_dosyasi';
const NAMED = 10;

interface LostDocument {
  /** Who may read its name depends on it. */
  entityTable: 'customer_documents' | 'uploaded_files';
  companyId: string | null;
  name: string;
  storageKey: string;
}

/**
 * One file may belong to several customer documents, and each counts separately under the company
 * that comes with the document. Two documents on one file give two entries with the same key. A
 * file without any is listed under its own name and company.
 */
function documentsOf({ db }: RepoContext, files: readonly UploadedFileRow[]): LostDocument[] {
  const ofCustomers = Map.groupBy(
    listDocumentsOfFiles(
      db,
      files.map(({ id }) => id),
    ),
    ({ file }) => file.id,
  );
  return files.flatMap(({ id, companyId, storageKey, originalName }): LostDocument[] => {
    const documents = ofCustomers.get(id);
    if (!documents)
      return [{ entityTable: 'uploaded_files', companyId, storageKey, name: `"${originalName}"` }];
    return documents.map(({ document, customerTitle, companyId: owner }) => ({
      entityTable: 'customer_documents',
      companyId: owner,
      storageKey,
      name: `"${document.title}" (${customerTitle})`,
    }));
  });
}

/**
 * Keeps one notice for each company whose stored documents are missing or damaged on the disk. Of the given files it
 * tells of those that still are; every other notice goes. Gives the number of new ones.
 */
export function tellOfLostFiles(repo: RepoContext, storageKeys: readonly string[], files: FileStore): number {
  const lost = listUploadedFilesByKey(repo.db, storageKeys).filter((file) => !files.isWhole(file));
  // The group key must match the alert's `entityTable` and `entityId`, so a null company is
  // written as `ortak` in both places.
  const groups = Map.groupBy(
    documentsOf(repo, lost),
    ({ entityTable, companyId }) => `${entityTable} ${companyId ?? 'ortak'}`,
  );
  // An alert whose group is still there stays open and is brought up to date by the upsert below.
  for (const alert of listWatchedAlerts(repo.db, [KIND]))
    if (!groups.has(`${alert.entityTable} ${alert.entityId}`))
      resolveAlerts(repo, alert, 'Belge dosyaları yeniden sağlam.');
  let opened = 0;
  // All documents of a group share table and company, so the first can speak for the rest.
  for (const documents of groups.values())
    for (const first of documents.slice(0, 1)) opened += upsertAlert(repo, alertOf(first, documents));
  return opened;
}

function alertOf({ entityTable, companyId }: LostDocument, documents: readonly LostDocument[]): NewAlert {
  const names = documents.slice(0, NAMED).map(({ name }) => name);
  // With 13 documents ten are named and the text adds 3 more; with ten or fewer nothing is added.
  const more = documents.length - names.length;
  const rest = more > 0 ? ` ve ${formatInteger(more)} belge daha` : '';
  // `causes` holds each key once, including those of documents not named in the text. The scanner
  // splits it at spaces, so the separator must stay the same there.
  return {
    kind: KIND,
    entityTable,
    entityId: companyId ?? 'ortak',
    companyId,
    severity: 'kritik',
    title: 'Saklanan belgeler diskte eksik ya da bozuk',
    body: `Yedek alınırken dosyası bulunamayan ya da bozulmuş olan: ${names.join(', ')}${rest}. ${HOW_IT_COMES_BACK}`,
    causes: [...new Set(documents.map(({ storageKey }) => storageKey))].join(' '),
    againAfterDays: REMINDED_AFTER_DAYS,
  };
}

/** Closes the notice once the documents were uploaded or restored. */
export const lostFilesScanner = (files: FileStore): AlertScanner => ({
  id: 'belge-dosyalari',
  title: 'Belge dosyaları denetimi',
  scan: (repo) =>
    tellOfLostFiles(
      repo,
      listWatchedAlerts(repo.db, [KIND]).flatMap(({ causes }) => causes?.split(' ') ?? []),
      files,
    ),
});
