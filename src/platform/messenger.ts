/** What the messaging platform hands over when its user agrees: the phone number, encrypted for the service. */
interface PhoneNumber {
  encryptedData: string
  iv: string
}

/** Only the messaging platform can ask for it; elsewhere there is no answer. */
export const askPhoneNumber = async (): Promise<PhoneNumber | undefined> => undefined

/** Asks to be allowed to send messages made from these templates, and gives those that the user accepted. */
export const askMessages = async (_templates: string[]): Promise<string[]> => []
