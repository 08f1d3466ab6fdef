// What is sent to a SQL Server and what comes back: plain values, since they cross a thread's border.

export type SqlValue = string | number | boolean | null;
export type SqlRow = Record<string, SqlValue>;
/** A statement names each as "@name". */
export type SqlParams = Readonly<Record<string, SqlValue>>;

interface Connection {
  server: string;
  /** None opens the login's default database. */
  database: string | null;
}

interface Encryption {
  encrypt: boolean;
  /** Accepts the server's certificate unchecked. */
  trustCert: boolean;
}

/** Over the network with a user name and password; with a domain they are a Windows account's. */
export interface TdsTarget extends Connection, Encryption {
  driver: 'tds';
  instance: string | null;
  port: number | null;
  username: string;
  password: string;
  domain: string | null;
}

/** With the Windows login of whoever runs the program; `server` holds instance and port too. */
export interface SqlcmdTarget extends Connection {
  driver: 'sqlcmd';
  exe: string;
}

/** The same login through the SQL client that Windows has. */
export interface PowerShellTarget extends Connection, Encryption {
  driver: 'powershell';
}

export type SqlTarget = TdsTarget | SqlcmdTarget | PowerShellTarget;

export interface ReadStep {
  /** Its rows come back under this key. */
  id: string;
  sql: string;
  params?: SqlParams;
  /** What the progress panel says meanwhile. */
  label?: string;
  maxRows: number;
  /** The statement picks its rows by `@pageFrom` and `@pageTo`, and runs once for each page. */
  paged?: { pageSize: number };
}

export interface AdminStep {
  id: string;
  sql: string;
  label?: string;
  maxRows?: number;
}

/** Statements that run in order over one connection. */
export type SqlTask = TaskSetting &
  ({ kind: 'read'; steps: readonly ReadStep[] } | { kind: 'admin'; steps: readonly AdminStep[] });

interface TaskSetting {
  target: SqlTarget;
  connectTimeoutMs: number;
  /** For each statement. */
  requestTimeoutMs: number;
}

export type StepRows = Readonly<Record<string, readonly SqlRow[]>>;

export interface SqlTaskResult {
  results: StepRows;
  /** Whether a step had more rows than its cap. */
  truncated: Readonly<Record<string, boolean>>;
  durationMs: number;
}

export const QUERY_IDS = {
  permissions: 'yetki',
  databases: 'veri-tabanlari',
  tables: 'tablolar',
  columns: 'sutunlar',
  preview: 'onizleme',
  fingerprint: 'ozet',
  lines: 'fis-satirlari',
  repeatedLines: 'yinelenen-satirlar',
  accounts: 'hesap-plani',
  customerMoves: 'cari-hareketler',
  firmColumns: 'firma-sutunlari',
  firmTitle: 'firma-unvani',
  firmNace: 'firma-nace',
  firmRows: 'firmalar',
  admin: 'yonetici',
  headerOnly: 'yedek-basligi',
  fileList: 'yedek-dosyalari',
  zirveGelirGider: 'zirve-gelir-gider',
  zirveKart: 'zirve-kart',
  zirveYil: 'zirve-yil',
  zirveSayim: 'zirve-sayim',
  zirveBordro: 'zirve-bordro',
} as const;

export const textOf = (cell: SqlValue | undefined): string | null => (typeof cell === 'string' ? cell : null);

/** Drivers give numbers as numbers or as text. */
export function numberOf(cell: SqlValue | undefined): number | null {
  const value = typeof cell === 'string' && cell.trim() ? Number(cell) : cell;
  return typeof value === 'number' && Number.isFinite(value) ? value : null;
}
