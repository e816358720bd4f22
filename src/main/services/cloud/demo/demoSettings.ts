type Environment = Readonly<Record<string, string | undefined>>

export const DEFAULT_DELAY_MS = 180

/** The program holds neither: without the first nobody can log in. */
export interface MockPasswords {
  password: string | undefined
  /** Answered for a new member and after a reset. */
  tempPassword: string | undefined
}

export function mockCloudEnabled(isPackaged: boolean, environment: Environment): boolean {
  return !isPackaged && environment.VELMORA_CLOUD_MOCK === '1'
}

export function readMockPasswords(environment: Environment): MockPasswords {
  return {
    password: environment.VELMORA_CLOUD_MOCK_PASSWORD || undefined,
    tempPassword: environment.VELMORA_CLOUD_MOCK_TEMP_PASSWORD || undefined,
  }
}

export function readMockNetwork(environment: Environment) {
  return {
    delayMs: Number.parseInt(
      environment.VELMORA_CLOUD_MOCK_DELAY_MS ?? String(DEFAULT_DELAY_MS),
      10,
    ),
    offline: environment.VELMORA_CLOUD_MOCK_OFFLINE === '1',
  }
}
