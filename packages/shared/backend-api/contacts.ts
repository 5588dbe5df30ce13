import { z } from 'zod'
import { defineCall, noData, replaces } from './call'
import { lenientList, lenientNumber, lenientText } from './lenient'

export const CONTACT_NAME_MAX_LENGTH = 50
export const CONTACT_NOTES_MAX_LENGTH = 1000
/** Links a speaker to the signed-in user. No contact has this id. */
export const SELF_CONTACT_ID = '0'

const contactSchema = z.object({
  contactId: z.union([z.string(), z.number().transform(String)]),
  name: z.string().catch(''),
  /** A signed URL. */
  photo: lenientText,
  email: lenientText,
  phone: lenientText,
  notes: lenientText,
  /** How many notes have the contact as a speaker. */
  noteCount: lenientNumber,
})
export type Contact = z.infer<typeof contactSchema>

const fieldsSchema = z.strictObject({
  name: z.string().trim().min(1).max(CONTACT_NAME_MAX_LENGTH),
  email: z.string().optional(),
  phone: z.string().optional(),
  notes: z.string().max(CONTACT_NOTES_MAX_LENGTH).optional(),
  /** The `fileKey` of an avatar upload. */
  photoKey: z.string().optional(),
})

export const listContacts = defineCall({ method: 'GET', path: '/contact/list', reply: lenientList(contactSchema) })

/**
 * Returns the new id, which the client makes. An id that exists already changes nothing: when a connection breaks,
 * browsers send a request again by themselves, and that must not create a second contact.
 */
export const addContact = defineCall({
  method: 'POST',
  path: '/contact/add',
  body: fieldsSchema.extend({ contactId: z.string().min(1) }),
  reply: contactSchema.shape.contactId,
})

/** Only the fields sent change. A null `photoKey` removes the photo, and `replaces` names the notes. */
export const editContact = defineCall({
  method: 'POST',
  path: '/contact/edit',
  body: fieldsSchema.partial().extend({ contactId: z.string(), photoKey: z.string().nullish(), replaces }),
  reply: noData,
})

export const deleteContact = defineCall({
  method: 'POST',
  path: '/contact/delete',
  body: z.strictObject({ contactId: z.string() }),
  reply: noData,
})
