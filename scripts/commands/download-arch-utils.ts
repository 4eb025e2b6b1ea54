export const UNIVERSAL_ARCH = "universal";
export const DARWIN_UNIVERSAL_ARCHES = ["arm64", "x64"];

/** The architectures whose runtimes the packaged application carries. */
export function resolveDownloadArches({
  platform = process.platform as string,
  hostArch = process.arch as string,
  buildArch = process.env.DESKTOP_BUILD_ARCH,
} = {}): string[] {
  if (buildArch === undefined) return [hostArch];
  if (buildArch !== UNIVERSAL_ARCH) {
    throw new Error(
      `Unsupported DESKTOP_BUILD_ARCH "${buildArch}". Leave it unset to download for this machine's architecture (${hostArch}), or set it to "${UNIVERSAL_ARCH}" for a macOS universal build.`,
    );
  }
  if (platform !== "darwin") {
    throw new Error(
      `DESKTOP_BUILD_ARCH "${UNIVERSAL_ARCH}" is supported only for macOS (darwin) builds, and this is "${platform}". Remove the variable to download this machine's runtime instead.`,
    );
  }
  return [...DARWIN_UNIVERSAL_ARCHES];
}

/** Where a runtime lies in the `resources` folder. The desktop process looks for the same names. */
export function resourceDirName(base: string, arch: string, several: boolean): string {
  return several ? `${base}-${arch}` : base;
}
