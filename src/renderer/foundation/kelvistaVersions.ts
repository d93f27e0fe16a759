/** For each major version of the video editor, the oldest one that can take an export. */
export const minimumKelvistaVersionPerMajorForExport: Readonly<
  Record<number, { minor: number; patch: number } | undefined>
> = {
  27: { minor: 0, patch: 0 },
  26: { minor: 0, patch: 0 },
  25: { minor: 0, patch: 0 },
  24: { minor: 0, patch: 0 },
  23: { minor: 0, patch: 0 },
  22: { minor: 1, patch: 1 },
  21: { minor: 0, patch: 0 },
}
