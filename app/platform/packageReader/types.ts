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
}
