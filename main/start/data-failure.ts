/*
 * Turns an error that stopped the start into a title, a message and advice for the user. The error
 * is tried as damage first, then as a disk or folder that can't be written to, then as a failed
 * migration; the first match decides the text, and an error that matches none gives null. Nothing
 * is shown or changed here: the caller gets plain strings, with the user's own folders written
 * into them.
 */
import { hataKodu } from '#shared/errors/system-errors.ts';
import { MigrationError } from '../db/migrations/run.ts';
import { isDamage, nameSqliteError } from '../db/sqlite-error.ts';
import type { DataPaths } from '../runtime/data-paths.ts';

/** On a full disk SQLite fails to grow its index file, which it calls an I/O error. */
const NOT_WRITABLE = [
  'SQLITE_FULL',
  'SQLITE_IOERR',
  'SQLITE_READONLY',
  'SQLITE_CANTOPEN',
  'ENOSPC',
  'EDQUOT',
  'EROFS',
];

interface DataFailure {
  title: string;
  message: string;
  detail: string;
}

/** What to tell of a start that failed over the data file or its disk; null for any other failure. */
export function describeDataFailure(error: unknown, paths: DataPaths): DataFailure | null {
  const { dbPath, dataDir, backupDir } = paths;
  // An error without a code becomes the empty text, which is not in the list, so it goes on to the
  // migration check.
  const code = hataKodu(nameSqliteError(error)) ?? '';
  const backups = `Yedekleriniz şu klasördedir: ${backupDir}`;
  // Damage comes before the look at the code, because its way out is a restore from a backup and
  // not more room on the disk.
  if (isDamage(error))
    return {
      title: 'Veri dosyası bozulmuş',
      message: 'Veri dosyası okunamıyor. Dosya silinmedi; kayıtlarınızı son yedekten geri yükleyebilirsiniz.',
      detail: [
        `1. ${dbPath} dosyasını, yanında varsa "-wal" ve "-shm" ile biten dosyalarla birlikte başka bir klasöre taşıyın.`,
        '2. Programı yeniden açın ve ilk kullanıcıyı oluşturun.',
        '3. Yönetim > Yedekleme ekranında "Dosyadan geri yükle…" ile en yeni yedeği seçin.',
        backups,
      ].join('\n\n'),
    };
  // An upgrade that ran out of disk has changed nothing: no older copy or version is needed.
  if (!NOT_WRITABLE.includes(code))
    return error instanceof MigrationError ? describeMigrationFailure(error, paths) : null;
  return {
    title: 'Veri dosyasına yazılamıyor',
    message: 'Disk dolmuş ya da veri klasörüne yazılamıyor olabilir. Mevcut kayıtlar silinmedi.',
    detail: `${dataDir} klasörünün bulunduğu diskte yer açın, klasöre yazma izniniz olduğunu denetleyin ve programı yeniden açın.\n\n${backups}`,
  };
}

function describeMigrationFailure(failure: MigrationError, paths: DataPaths): DataFailure {
  // This kind means that a newer program wrote the file. It chooses title, message and advice
  // together, so that the three can't contradict each other.
  const newerFile = failure.kind === 'bilinmeyen';
  return {
    title: newerFile ? 'Veri dosyası bu sürümle açılamıyor' : 'Veri tabanı yükseltilemedi',
    message: newerFile
      ? 'Veri dosyası programın daha yeni bir sürümüne ait; kayıtlarınız silinmedi.'
      : 'Veri tabanı yükseltilemedi; kayıtlarınız silinmedi.',
    detail: [
      failure.message,
      ...(failure.backupPath ? [`Yükseltme öncesi kopya: ${failure.backupPath}`] : []),
      newerFile ? adviceForNewerFile(paths) : adviceForFailedUpgrade(paths),
    ].join('\n\n'),
  };
}

/**
 * The part of a sentence that both pieces of advice share. It has no full stop and starts with a
 * path, since each of them sets it in the middle of its own sentence.
 */
const copyIntoPlace = ({ backupDir, dbPath }: DataPaths) =>
  `${backupDir} klasöründeki "oncesi-" ile başlayan en yeni kopyayı ${dbPath} dosyasının yerine "zevra.sqlite" adıyla koyun`;

const adviceForNewerFile = (paths: DataPaths) =>
  `Programın güncel sürümünü kurup yeniden açın. Bu sürümle çalışmanız gerekiyorsa programı kapatın, ${copyIntoPlace(paths)}. Sorun sürerse günlük dosyasıyla destek isteyin.`;

const adviceForFailedUpgrade = (paths: DataPaths) =>
  `Son yedeğe dönmek için programı kapatın, ${copyIntoPlace(paths)} ve programın önceki sürümünü açın; önceki sürümde Yönetim > Yedekleme ekranından son otomatik yedeğe de dönebilirsiniz. Sorun sürerse günlük dosyasıyla destek isteyin.`;
