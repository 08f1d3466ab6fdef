import type { MessageBoxOptions, Size } from '../types.ts';
import type { Area, BridgeChannel, FolderAnswer, FolderView, MenuView } from '../window/messages.ts';

declare global {
  /** The binding to the program; only the shell's own world has it. */
  function shellSend(json: string): void;
  /** Called by the program with the answer of a bridge call; no answer means that it failed. */
  var shellAnswer: (id: number, json?: string) => void;
  /** Called by the program with the address of a long answer. */
  var shellFetchAnswer: (id: number, address: string, pieces: number) => void;
  /** Called by the program with an event for the page. */
  var shellEvent: (json: string) => void;
  var shellMenu: (menus: readonly MenuView[]) => void;
  var shellZoom: (change: 'in' | 'out' | 'reset') => void;

  /** Where the program's page stands in the window. */
  var shellContentArea: () => Area;

  /** Gives the index of the pressed button. */
  var shellMessage: (options: MessageBoxOptions) => Promise<number>;
  var shellFiles: (view: FolderView) => Promise<FolderAnswer>;
  /** Keeps the window from being used while a dialog of the system asks. */
  var shellCover: (isCovered: boolean) => void;
  var shellBoxSize: () => Size;

  var shellCopy: (text: string) => boolean;
  /** null for bytes that are no picture. */
  var shellPictureSize: (base64: string) => Promise<Size | null>;
  var shellDrawPicture: (
    base64: string,
    part: Area,
    size: Size,
    type: string,
    quality?: number,
  ) => Promise<string>;

  interface Window {
    /** The menu's shortcuts, kept in the window's own frame and read by every frame. */
    shellAccelerators?: Set<string>;
    shellOpenMenu?(): void;
  }

  function runBridge(channel: BridgeChannel): void;
  /** What `runBridge` gives the program's bridge script. */
  const channel: BridgeChannel;
}
