export interface PackageFacts {
  packageId: string;
  /** SHA-256 of the signing certificate, hex */
  certificate: string;
}

export interface PackageReader {
  readonly available: boolean;
  /** nothing when the file is no readable package */
  read(path: string): Promise<PackageFacts | undefined>;
  own(): Promise<PackageFacts | undefined>;
  /** what else the phone can do with packages, by name */
  operations: Record<string, ((...args: unknown[]) => unknown) | undefined>;
}
