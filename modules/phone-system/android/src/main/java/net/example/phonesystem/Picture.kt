package net.example.phonesystem

import android.graphics.BitmapFactory
import android.graphics.Color
import expo.modules.kotlin.exception.CodedException
import kotlinx.coroutines.Dispatchers
import kotlinx.coroutines.withContext

/** How bright the pixels are, row after row. A larger picture is halved until it has no more pixels than wanted. */
internal suspend fun readPicture(path: String, mostPixels: Int): Map<String, Any> = withContext(Dispatchers.Default) {
  val options = BitmapFactory.Options().apply { inJustDecodeBounds = true }
  BitmapFactory.decodeFile(path, options)
  val pixels = options.outWidth.toLong() * options.outHeight
  options.inJustDecodeBounds = false
  options.inSampleSize = 1
  while (pixels / options.inSampleSize / options.inSampleSize > mostPixels) options.inSampleSize *= 2
  val picture = BitmapFactory.decodeFile(path, options) ?: throw CodedException("This file is no picture.")

  val width = picture.width
  val height = picture.height
  val colors = IntArray(width * height)
  picture.getPixels(colors, 0, width, 0, 0, width, height)
  picture.recycle()
  mapOf("width" to width, "height" to height, "brightness" to ByteArray(colors.size) { brightnessOf(colors[it]) })
}

/** Whatever is transparent lies on white. */
private fun brightnessOf(color: Int): Byte {
  val shade = (Color.red(color) + 2 * Color.green(color) + Color.blue(color)) / 4
  return (255 - (255 - shade) * Color.alpha(color) / 255).toByte()
}
