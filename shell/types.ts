// What the program asks of the desktop. Nothing outside this folder knows how a platform answers it.

export interface Size {
  width: number;
  height: number;
}

export interface SchemeRequest {
  method: string;
  /** Address under the program's own scheme: "zv://app/index.html?x=1". */
  url: string;
  headers: Readonly<Record<string, string>>;
}

export interface SchemeResponse {
  status: number;
  headers: Record<string, string>;
  body: Uint8Array | string;
}

/** Decides what a page may reach and where it may go. Addresses are those the program knows: "zv://app/…". */
export interface PagePolicy {
  /** Answers every request of the page, its frames and its workers: the engine itself reaches no host. null cancels the request. */
  answer(request: SchemeRequest): Promise<SchemeResponse | null>;
  /** false keeps the page where it is. */
  allowNavigation(url: string): boolean;
  /** A page's wish to open a new window. None is ever opened; the program may hand the address to the default browser. */
  onNewWindow(url: string): void;
}

/** One call from the page's bridge. `senderUrl` is the address of the frame that sent it. */
export type BridgeHandler = (message: unknown, senderUrl: string) => Promise<unknown>;

/** How the main window stands before its page is painted. */
export interface WindowLook {
  title: string;
  size: Size;
  backgroundColor: string;
  /** false draws into memory only (self-check runs and tests). */
  show: boolean;
  developerTools: boolean;
}

export interface MainWindowOptions extends WindowLook {
  url: string;
  minSize: Size;
  /** An SVG or PNG file. */
  iconPath?: string;
  policy: PagePolicy;
  /**
   * A script that runs in the page before its own. Its variable `channel` has `call(message)`, which gives the answer
   * of `onBridgeCall`, and `onEvent((event, payload) => …)`; the page sees only what the script makes of them.
   */
  bridgeScript: string;
  onBridgeCall: BridgeHandler;
}

/** A page that the program watches and drives. */
export interface ShellPage {
  readonly closed: boolean;
  /** Brings the window forward, also when it is minimised. */
  focus(): Promise<void>;
  /** Runs a script in the page (or in the frame whose address holds `frame`) and gives its value, awaited when it is a promise. */
  run<T = unknown>(script: string, frame?: string): Promise<T>;
  reload(): Promise<void>;
  /** The page as it is painted anew for this picture. */
  capturePng(): Promise<Uint8Array>;
  close(): Promise<void>;
  onClosed(listener: () => void): void;
}

export interface WindowCrash {
  process: 'renderer' | 'browser';
  reason: string;
  exitCode: number | null;
}

export interface MainWindow extends ShellPage {
  readonly focused: boolean;
  readonly menu: readonly Menu[];
  setMenu(menus: readonly Menu[]): void;
  size(): Promise<Size>;
  contentSize(): Promise<Size>;
  setSize(size: Size): Promise<void>;
  zoom(change: 'in' | 'out' | 'reset'): Promise<void>;
  toggleFullScreen(): Promise<void>;
  openDeveloperTools(): Promise<void>;
  /** Closes the window as its cross does: the page may have the user asked first. */
  askToClose(): Promise<void>;
  /** Sends an event to the listeners that the page added with `zv.on`. */
  send(event: string, payload: Record<string, unknown>): void;
  /** Called for every finished page load, also when the first one is already behind. */
  onLoaded(listener: () => void): void;
  /** Called for console errors and uncaught failures of the page, also for those that came before the first listener. */
  onPageError(listener: (text: string) => void): void;
  /** Called when a process of the window ended by itself. */
  onCrashed(listener: (crash: WindowCrash) => void): void;
}

/** A page from a data address that can neither navigate nor open windows; the program reads it with `run`. */
export interface IsolatedPageOptions {
  html: string;
  title: string;
  size: Size;
  /** false draws into memory only; shown by default. */
  show?: boolean;
}

export interface Download {
  /** The address and every redirect, in order. */
  addresses: string[];
  mimeType: string;
  fileName: string;
  /** As announced; 0 when unknown. */
  totalBytes: number;
  cancel(): void;
  saveTo(path: string): void;
  onDone(listener: (result: 'tamam' | 'iptal' | 'hata') => void): void;
}

/** A window in which the user browses by himself while the program watches the downloads. */
export interface BrowsingWindowOptions {
  url: string;
  title: string;
  size: Size;
  /** Called as each download begins; one that is neither saved nor cancelled then is cancelled. */
  onDownload(download: Download): void;
  /** false draws into memory only; shown by default. */
  show?: boolean;
}

export interface Menu {
  label: string;
  items: readonly MenuItem[];
}

export type MenuItem =
  | 'separator'
  | {
      label: string;
      /** "CmdOrCtrl+Shift+B" */
      accelerator?: string;
      click(): void;
    };

export interface FileFilter {
  name: string;
  /** Without the dot; "*" stands for every file. */
  extensions: readonly string[];
}

export interface MessageBoxOptions {
  kind: 'info' | 'warning' | 'error' | 'question';
  title: string;
  message: string;
  detail?: string;
  buttons: readonly string[];
  defaultButton?: number;
  cancelButton?: number;
}

export interface Dialogs {
  openFiles(options: { title: string; filters: readonly FileFilter[]; multiple: boolean }): Promise<string[]>;
  saveFile(options: {
    title: string;
    defaultPath: string;
    filters: readonly FileFilter[];
  }): Promise<string | null>;
  openFolder(options: { title: string }): Promise<string | null>;
  /** Gives the index of the chosen button. */
  messageBox(options: MessageBoxOptions): Promise<number>;
}

/** Seals small secrets with what the operating system keeps for the signed-in user. */
export interface SecretStore {
  available(): boolean;
  seal(text: string): Uint8Array;
  unseal(blob: Uint8Array): string;
  /** The system keeps a key but doesn't open it: an administrator has reset the user's password. */
  isLost(): boolean;
  /** Makes a new key. The lost one is kept aside: with the old password the system opens it again. */
  renew(): void;
}

export interface ShellImage extends Size {
  crop(area: Size & { x: number; y: number }): ShellImage;
  resize(size: Size): ShellImage;
  toPng(): Promise<Uint8Array>;
  toJpeg(quality: number): Promise<Uint8Array>;
}

export interface ShellOptions {
  /** The program's name as notifications and dialogs show it. */
  name: string;
  /** Holds what the windows keep between runs, the lock of the single instance and the sealed key. */
  stateDir: string;
  /** Hears of what the system refused and the shell did without. */
  warn?(message: string, cause: unknown): void;
}

export interface Shell {
  readonly documentsDir: string;
  readonly dialogs: Dialogs;
  readonly secrets: SecretStore;
  /** false when another instance runs: it gets this start's arguments. */
  lockSingleInstance(onSecondStart: (args: string[]) => void): Promise<boolean>;
  /** Keeps everybody else's program out of the folder until the shell closes; fails while one works there. */
  holdFolder(): void;
  /**
   * Lets the main window come up while the program still opens its data. Only for the instance that holds the lock; holds
   * the folder, too. The answer tells at which moment of the start the browser was ready; none when it wasn't.
   */
  warmUp(look: WindowLook): Promise<number | null>;
  openMainWindow(options: MainWindowOptions): Promise<MainWindow>;
  openIsolatedPage(options: IsolatedPageOptions): Promise<ShellPage>;
  openBrowsingWindow(options: BrowsingWindowOptions): Promise<ShellPage>;
  notify(notice: { title: string; body: string }): void;
  copyText(text: string): Promise<void>;
  openExternal(url: string): Promise<void>;
  /** Opens a file or folder with its program; fails with the system's text. */
  openPath(path: string): Promise<void>;
  hasProtocolHandler(scheme: string): Promise<boolean>;
  /** Reads every picture format that the engine knows, WEBP among them; null for anything else. */
  decodeImage(bytes: Uint8Array): Promise<ShellImage | null>;
  /** Starts the program again with these arguments once this process has ended. */
  relaunch(options: { execPath: string; args: readonly string[] }): void;
  /** Ends what the shell started: windows, lock, helper processes. */
  close(): Promise<void>;
}
