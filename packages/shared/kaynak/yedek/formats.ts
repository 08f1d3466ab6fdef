// What kind of file was given as an accounting program's backup.
import { z } from 'zod';

/**
 * 'gms_xml' is absent although its verdict is supported: such a backup is read directly, not
 * restored by SQL Server.
 */
export const RESTORABLE_FORMATS = ['mtf_bak', 'zip', 'rar', '7z', 'mdf'] as const;
export type RestorableFormat = (typeof RESTORABLE_FORMATS)[number];

export const backupFormatSchema = z.object({
  format: z.enum([...RESTORABLE_FORMATS, 'gms_xml', 'ldf', 'access', 'firebird', 'paradox', 'bilinmiyor']),
  label: z.string(),
  supported: z.boolean(),
  note: z.string(),
  signatureHex: z.string(),
});
export type BackupFormatInfo = z.output<typeof backupFormatSchema>;

/** Enough for the Access header, which ends last. */
export const HEAD_BYTES = 20;

/**
 * The signature depends on the file, so detectBackupFormat adds it.
 */
type Verdict = Omit<BackupFormatInfo, 'signatureHex'>;
/** The head holds one character for each byte. */
type Test = (head: string, extension: string) => boolean;

const notRead = (kind: string) =>
  `Dosya tabanlı eski sürümler (${kind}) bu sürümde okunmaz; sürücü sonraki pakette eklenecektir.`;

/** The first that fits decides. */
const VERDICTS: readonly (Verdict & { fits: Test })[] = [
  {
    // The second is a compressed backup, which a server may be set to make always.
    fits: (head) => /^(?:TAPE|MSSQLBAK)/.test(head),
    format: 'mtf_bak',
    label: 'SQL Server tam yedeği (.bak)',
    supported: true,
    note: 'Microsoft Tape Format imzası tanındı. Yedek geri yükleme öncesinde SQL Server tarafından ayrıca doğrulanır.',
  },
  {
    // The name isn't asked, so an archive renamed to .bak is still found to be a ZIP.
    fits: (head) => head.startsWith('PK\x03\x04'),
    format: 'zip',
    label: 'ZIP arşivi',
    supported: true,
    note: 'Arşivin içindeki .bak dosyası geçici klasöre çıkarılıp geri yüklenir.',
  },
  {
    // RAR 4 and RAR 5 archives share these bytes and differ only after them.
    fits: (head) => head.startsWith('Rar!\x1a\x07'),
    format: 'rar',
    label: 'RAR arşivi',
    supported: true,
    note: 'RAR arşivi bu bilgisayarda 7-Zip kuruluysa açılır; kurulu değilse arşivi açıp .bak dosyasını seçin.',
  },
  {
    // Bytes above 7f match because each byte became one character; a head decoded as UTF-8 would
    // not fit.
    fits: (head) => head.startsWith('7z\xbc\xaf\x27\x1c'),
    format: '7z',
    label: '7-Zip arşivi',
    supported: true,
    note: '7-Zip arşivi bu bilgisayarda 7-Zip kuruluysa açılır.',
  },
  {
    // Two bytes alone are a weak sign, so the extension must agree.
    fits: (head, extension) => head.startsWith('\x01\x0f') && extension === 'mdf',
    format: 'mdf',
    label: 'SQL Server veri dosyası (.mdf)',
    supported: true,
    note: 'Kopyalanmış .mdf dosyası kopyası üzerinde bağlanır (ATTACH); asıl dosya açılmaz. Program açıkken kopyalanan dosya tutarsız olabilir.',
  },
  {
    // Judged by name alone, so it stands after the archive signatures: a ZIP called x.ldf is still
    // a ZIP.
    fits: (_, extension) => extension === 'ldf',
    format: 'ldf',
    label: 'SQL Server günlük dosyası (.ldf)',
    supported: false,
    note: 'Günlük dosyası tek başına geri yüklenemez; aynı veri tabanının .mdf dosyasını seçin (.ldf yanındaysa birlikte kullanılır).',
  },
  {
    // The text starts after 4 bytes and takes 15, so it ends at 19, within the 20 of the head.
    fits: (head) => /^Standard (?:Jet|ACE) DB/.test(head.slice(4)),
    format: 'access',
    label: 'Microsoft Access veri tabanı',
    supported: false,
    note: notRead('Access'),
  },
  {
    fits: (_, extension) => ['fdb', 'gdb'].includes(extension),
    format: 'firebird',
    label: 'Firebird veri tabanı (doğrulanmalı)',
    supported: false,
    note: notRead('Firebird'),
  },
  {
    fits: (_, extension) => ['db', 'px'].includes(extension),
    format: 'paradox',
    label: 'Paradox tablosu (doğrulanmalı)',
    supported: false,
    note: notRead('Paradox'),
  },
];

/**
 * Not among the verdicts above, since its head is that of any ZIP; detectBackupFormat never
 * returns it. Whoever uses it has to add the signature.
 */
export const GMS_XML_VERDICT: Verdict = {
  format: 'gms_xml',
  label: 'GMS.NET XML yedeği (ZIP)',
  supported: true,
  note: 'Tablo tablo XML dökümü içeren GMS.NET yedeği. SQL Server ve LocalDB gerekmez; dosya doğrudan okunur.',
};

/**
 * In lower case and without the dot: 'bak' for 'Yedek.BAK', and empty for a name that has no dot
 * or ends in one.
 */
const extensionOf = (name: string) => /\.([^./\\]+)$/.exec(name)?.[1]?.toLowerCase() ?? '';

/**
 * Pass only the first bytes of a file: each one becomes an argument of a call and two digits of
 * the signature.
 */
export function detectBackupFormat(head: Uint8Array, fileName: string): BackupFormatInfo {
  const signatureHex = Array.from(head, (byte) => byte.toString(16).padStart(2, '0')).join('');
  const found = VERDICTS.find(({ fits }) => fits(String.fromCharCode(...head), extensionOf(fileName)));
  const {
    format = 'bilinmiyor',
    label = 'Tanınmayan biçim',
    supported = false,
    note = `Dosya imzası tanınmadı (ilk baytlar: ${signatureHex}). SQL Server tam yedeği (.bak), içinde .bak olan ZIP veya kopyalanmış .mdf dosyası seçin. Programın kendi yedek biçimi farklıysa bu bilgiyi destek kaydına ekleyin.`,
  } = found ?? {};
  // Picked one by one, so that the verdict's fits function stays out of the result.
  return { format, label, supported, note, signatureHex };
}

/** An archive of files that holds no backup says so before it is restored. */
export function classifyZipEntries(files: readonly string[], base: BackupFormatInfo): BackupFormatInfo {
  const extensions = files.map(extensionOf);
  // An empty list proves nothing, so the first verdict stands; one backup among other files is
  // enough.
  if (!files.length || ['bak', 'yed', 'mdf'].some((one) => extensions.includes(one))) return base;
  // Counts in any folder and in upper or lower case, but not as the end of a longer file name.
  if (files.some((name) => /(?:^|[/\\])YedekBilgi(?:V2)?\.xml$/i.test(name)))
    return {
      ...base,
      label: 'ZIP arşivi (GMS.NET tablo yedeği, XML)',
      supported: false,
      note: `Arşivin içinde SQL Server yedeği (.bak / .mdf) yok; ${extensions.filter((one) => one === 'xml').length} adet tablo XML dosyası ve YedekBilgi bilgisi var. Bu, GMS.NET’in kendi “yedek al” biçimidir ve SQL Server / LocalDB ile geri yüklenemez; LocalDB kurmak sorunu çözmez. Bu sürüm bu biçimi henüz okumaz; aynı programdan SQL Server tam yedeği (.bak) alıp onu seçin.`,
    };
  // At most six different extensions; files without one are left out, and if none has one the note
  // says 'yok'.
  const seen = [...new Set(extensions.filter(Boolean))].slice(0, 6).join(', ') || 'yok';
  // Format and signature stay those of the archive, so callers have to look at supported to know
  // that it can't be restored.
  return {
    ...base,
    label: 'ZIP arşivi (SQL Server yedeği içermiyor)',
    supported: false,
    note: `Arşivin içinde .bak veya .mdf dosyası yok (bulunan uzantılar: ${seen}); bu yüzden geri yüklenemez. SQL Server tam yedeği (.bak) içeren bir ZIP seçin.`,
  };
}
