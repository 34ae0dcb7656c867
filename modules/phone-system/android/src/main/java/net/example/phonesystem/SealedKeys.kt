package net.example.phonesystem

import android.annotation.SuppressLint
import android.content.Context

/** Where `expo-secure-store` keeps what it has sealed. It puts the service before the names. */
private const val PLACE = "SecureStore"
private const val COPY = "copy-"
private const val ATTEMPT = "attempt"

/**
 * The package deletes an item for ever when the system's key store does not answer for a moment, and reports one as stored
 * that a full phone has not taken. So each has a copy beside it.
 */
internal object SealedKeys {
  /** All items lie in one file, and in memory they are there at once. */
  private var isWritten = true

  /** Copies the item, or puts the copy in its place when it is gone. False: the phone has no room for it. */
  @Synchronized
  @SuppressLint("ApplySharedPref")
  fun keep(context: Context, name: String, service: String): Boolean {
    val items = context.getSharedPreferences(PLACE, Context.MODE_PRIVATE)
    val place = "$service-$name"
    val item = items.getString(place, null)
    val copy = items.getString(COPY + name, null)
    val text = item ?: copy ?: return true
    if (isWritten && item == copy) return true
    isWritten = items.edit()
      .putString(place, text)
      .putString(COPY + name, text)
      // Nothing is written while nothing has changed.
      .putLong(ATTEMPT, System.nanoTime())
      .commit()
    return isWritten
  }
}
