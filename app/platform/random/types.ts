/** Tests replace members to foresee keys, names and addresses. */
export interface Random {
  bytes(count: number): Uint8Array;
  /** version 4, lower case */
  uuid(): string;
  /** uniform in [0, 1) */
  fraction(): number;
}
