// A server with one firm's year on it, and the mapping that reads it.
import type { SourceMappingInput } from '#shared/kaynak/mapping/schema.ts';
import type { FakeDatabase, FakeServer, FakeTable } from './fake-server.ts';

export const FIXTURE_DATABASE = 'ZIRVE_DENEME_2026';
/**
 * Set as a server's permissions, these join the answer to the permission probe; the reader flags
 * that answer gives stay at 1 beside them.
 */
export const WRITER_PERMISSIONS = { isDbOwner: 1, canInsert: 1, canUpdate: 1, canDelete: 1 };

/** Date, voucher, account, debit, credit, voucher type, firm. */
export const FIXTURE_LINES: FakeTable['rows'] = [
  ['2026-01-01', '1', '100.01', 10_000, 0, 'ACILIS', '01'],
  ['2026-01-01', '1', '102.01', 90_000, 0, 'ACILIS', '01'],
  ['2026-01-01', '1', '500', 0, 100_000, 'ACILIS', '01'],
  ['2026-03-10', '2', '120', 60_000.6, 0, 'MAHSUP', '01'],
  ['2026-03-10', '2', '600', 0, 50_000.5, 'MAHSUP', '01'],
  ['2026-03-10', '2', '391', 0, 10_000.1, 'MAHSUP', '01'],
  ['2026-12-31T17:30:00', '3', '770', 7_250.25, 0, 'TEDIYE', '01'],
  ['2026-12-31T17:30:00', '3', '102.01', 0, 7_250.25, 'TEDIYE', '01'],
  ['2026-12-31', '4', '600', 50_000.5, 0, 'KAPANIS', '01'],
  ['2026-12-31', '4', '690', 0, 50_000.5, 'KAPANIS', '01'],
  ['2026-05-05', '1', '100.01', 999, 0, 'MAHSUP', '02'],
];

/**
 * The filter narrows the lines to firm 01. The single line of firm 02 reuses voucher 1 and account
 * 100.01, so a lost filter shows: the debit of 100.01 would be 10,999 instead of 10,000.
 */
export const FIXTURE_MAPPING = {
  lines: {
    table: 'FISSATIR',
    columns: {
      date: 'TARIH',
      voucherNo: 'FISNO',
      accountCode: 'HESAPKODU',
      debit: 'BORC',
      credit: 'ALACAK',
      voucherType: 'FISTURU',
      description: 'ACIKLAMA',
    },
    openingValues: ['ACILIS'],
    closingValues: ['KAPANIS'],
  },
  accounts: { table: 'HESAPPLANI', columns: { code: 'HESAPKODU', name: 'HESAPADI' } },
  filter: { column: 'FIRMAKODU', value: '01', on: 'satir' },
} satisfies SourceMappingInput;

/**
 * The lines are cloned, so a test may change its rows without touching FIXTURE_LINES. They carry
 * seven values for eight columns, which leaves ACIKLAMA null once loaded. FISSATIR must stay the
 * first table, because liveSourceCore takes its lines from that place. Account 690 is posted in
 * the lines but has no row in HESAPPLANI.
 */
export const fixtureDatabase = (name = FIXTURE_DATABASE, lines = FIXTURE_LINES): FakeDatabase => ({
  name,
  tables: [
    {
      table: 'FISSATIR',
      columns: ['TARIH', 'FISNO', 'HESAPKODU', 'BORC', 'ALACAK', 'FISTURU', 'FIRMAKODU', 'ACIKLAMA'],
      types: ['datetime', 'varchar', 'varchar', 'decimal', 'decimal', 'varchar', 'varchar', 'nvarchar'],
      rows: structuredClone(lines),
    },
    {
      table: 'HESAPPLANI',
      columns: ['HESAPKODU', 'HESAPADI'],
      types: ['varchar', 'nvarchar'],
      rows: [
        ['100', 'Kasa'],
        ['100.01', 'Merkez Kasa'],
        ['102', 'Bankalar'],
        ['102.01', 'Deneme Bankası'],
        ['120', 'Alıcılar'],
        ['391', 'Hesaplanan KDV'],
        ['500', 'Sermaye'],
        ['600', 'Yurt İçi Satışlar'],
        ['770', 'Genel Yönetim Giderleri'],
      ],
    },
    {
      table: 'AYARLAR',
      columns: ['DEGER', 'Sifre'],
      types: ['nvarchar', 'nvarchar'],
      rows: [['1', 'gizli']],
    },
  ],
});

/**
 * An override replaces a whole field: passing databases drops the fixture database, while the
 * backup header and file list go on naming it. With neither contentFor nor backupContent given, a
 * restored database holds what the first one does.
 */
export const fixtureServer = (overrides: Partial<FakeServer> = {}): FakeServer => ({
  databases: [fixtureDatabase()],
  backupHeader: [
    {
      BackupName: 'ZIRVE yedek',
      BackupType: '1',
      Position: '1',
      DatabaseName: FIXTURE_DATABASE,
      BackupStartDate: '2026-10-16 18:00:00.000',
      BackupFinishDate: '2026-10-16 18:01:12.000',
    },
  ],
  backupFiles: [
    { LogicalName: FIXTURE_DATABASE, PhysicalName: `C:\\ZirveData\\${FIXTURE_DATABASE}.mdf`, Type: 'D' },
    {
      LogicalName: `${FIXTURE_DATABASE}_log`,
      PhysicalName: `C:\\ZirveData\\${FIXTURE_DATABASE}_log.ldf`,
      Type: 'L',
    },
  ],
  ...overrides,
});
