/** What came of looking for a new version, or of downloading it. */
export interface UpdateResult {
  status: 'yeni_surum' | 'guncel' | 'indirildi' | 'cevrimdisi' | 'hata';
  version: string | null;
  message: string;
}

export interface OfferedRelease extends UpdateResult {
  status: 'yeni_surum';
  version: string;
  releaseNotes: string | null;
  /** null when the feed doesn't say. */
  sizeBytes: number | null;
  releaseDate: string | null;
}

export type UpdateCheckResult =
  OfferedRelease | (UpdateResult & { status: Exclude<UpdateResult['status'], 'yeni_surum'> });

export interface DownloadProgress {
  /** 0 to 100. */
  percent: number;
  /** Bytes. */
  transferred: number;
  total: number;
  bytesPerSecond: number;
}

/** Finds, downloads and installs new versions of the program. A failure is an answer, never an exception. */
export interface Updater {
  readonly supported: boolean;
  check(): Promise<UpdateCheckResult>;
  /** Downloads the release that was offered last and makes sure that the maker signed it. */
  download(onProgress?: (progress: DownloadProgress) => void): Promise<UpdateCheckResult>;
  cancelDownload(): void;
  /** Ends the program and installs the verified download; false when there is none any more. */
  install(): Promise<boolean>;
}

export const UNSUPPORTED: UpdateCheckResult = {
  status: 'hata',
  version: null,
  message: 'Güncellemeler yalnız kurulu programda alınabilir.',
};

/** For a run that isn't an installed program. */
export const disabledUpdater: Updater = {
  supported: false,
  check: async () => UNSUPPORTED,
  download: async () => UNSUPPORTED,
  cancelDownload() {},
  install: async () => false,
};
