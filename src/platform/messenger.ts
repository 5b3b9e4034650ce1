/** A phone number that the messaging platform gives with the user's consent, encrypted for the service. */
interface PhoneNumber {
  encryptedData: string
  iv: string
}

/** Asks for the user's phone number. Undefined, since only the messaging platform can give it. */
export const askPhoneNumber = async (): Promise<PhoneNumber | undefined> => undefined

/** Asks for permission to send messages of these templates, and returns the accepted ones. */
export const askMessagePermission = async (_templates: string[]): Promise<string[]> => []
