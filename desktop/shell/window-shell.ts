/**
 * All that the desktop process needs of the program that owns its windows. What the application
 * does is written above this interface, once; the makers beside it stay thin.
 */
export type WindowShell = {
  platform: "darwin" | "win32" | "linux";
  isPackaged: boolean;
  /** Read only when packaged. */
  resourcesPath: string;
  userDataPath: string;
  whenReady(): Promise<void>;
  setAppUserModelId(id: string): void;
  forceDarkAppearance(): void;
  setDockIcon(file: string): void;
  /** Settles when the user has closed the box. */
  showErrorBox(title: string, text: string): Promise<void>;
  /** Rejects when the system refuses the address. */
  openExternal(address: string): Promise<void>;
  writeClipboard(text: string): Promise<void>;
  /** Null when the shell has none at all. */
  encryption: StringEncryption | null;
  /** Asks to quit; a listener of `onBeforeQuit` may hold it back. */
  quit(): void;
  /** Ends the process at once. */
  exit(code: number): void;
  onBeforeQuit(run: (event: { hold(): void }) => void): void;
  onAllWindowsClosed(run: () => void): void;
  /** macOS: the user has clicked the dock icon. */
  onActivate(run: () => void): void;
  openWindows(): number;
  createWindow(options: WindowOptions): ShellWindow;
  /** Answers the requests of the pages on one channel; what it throws rejects at the page. */
  handle(channel: string, answer: (sender: Sender, ...args: unknown[]) => unknown): void;
};

/** Encrypts with a key that the operating system keeps. */
type StringEncryption = {
  isAvailable(): boolean;
  encrypt(text: string): Uint8Array;
  decrypt(bytes: Uint8Array): string;
};

export type OpenDecision = "inside" | "outside" | "refuse";

export type WindowOptions = {
  width: number;
  height: number;
  minWidth?: number;
  minHeight?: number;
  frame?: boolean;
  resizable?: boolean;
  centered?: boolean;
  /** macOS: the window's buttons float over the page, without a title bar. */
  floatingButtons?: boolean;
  /** Shown until the page has painted. */
  background: string;
  icon: string;
  /** The objects that the page finds before its first script, and the one origin that gets them. */
  bridge?: { page: "splash" | "main"; origin: string };
  /**
   * Decides about new windows and about navigations away from the page: inside the application, in
   * the system's browser, or not at all. Without it the window only shows what `load` names.
   */
  openPolicy?: (address: string) => OpenDecision;
};

/** Hidden until `show`. Calls on a window that is gone do nothing. */
export type ShellWindow = {
  /** A page that cannot be loaded shows the shell's own error. */
  load(target: { file: string } | { address: string }): void;
  /** After every finished load of a page. */
  onLoaded(run: () => void): void;
  /** Once. */
  onFirstPaint(run: () => void): void;
  onClosed(run: () => void): void;
  onFullScreen(run: (isFullScreen: boolean) => void): void;
  show(): void;
  maximize(): void;
  destroy(): void;
  isDestroyed(): boolean;
  height(): number;
  setHeight(height: number): void;
  push(channel: string, ...args: unknown[]): void;
  /** Calls a function that the page itself defines. */
  callPage(name: string, ...args: unknown[]): Promise<void>;
};

/** The page that sent a request. */
export type Sender = {
  window: ShellWindow | null;
  /** False for a frame inside the page. */
  isTopPage: boolean;
  origin: string;
};
