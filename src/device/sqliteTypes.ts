export type SqlValue = string | number | null | Uint8Array

export interface SqlConnection {
  /** Runs a script of several statements, without parameters. */
  execAsync(script: string): Promise<void>
  runAsync(sql: string, params?: SqlValue[]): Promise<{ changes: number; lastInsertRowId: number }>
  getFirstAsync<Row>(sql: string, params?: SqlValue[]): Promise<Row | null>
  getAllAsync<Row>(sql: string, params?: SqlValue[]): Promise<Row[]>
  closeAsync(): Promise<void>
}
