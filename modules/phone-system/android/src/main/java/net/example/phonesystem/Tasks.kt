package net.example.phonesystem

import android.content.Context
import android.os.PowerManager
import android.os.PowerManager.PARTIAL_WAKE_LOCK
import com.facebook.react.bridge.Arguments
import com.facebook.react.bridge.ReactContext
import com.facebook.react.jstasks.HeadlessJsTaskConfig
import com.facebook.react.jstasks.HeadlessJsTaskContext
import java.util.concurrent.ConcurrentHashMap

/**
 * During a task the timers of JavaScript run though another app is in front, and the phone stays awake though its screen is
 * off. Nothing else is done here: JavaScript knows the task by its name, and ends it.
 *
 * To be used on the main thread.
 */
internal class Tasks(private val context: ReactContext) {
  private val running = HeadlessJsTaskContext.getInstance(context)
  private val power = context.getSystemService(Context.POWER_SERVICE) as PowerManager
  private val locks = ConcurrentHashMap<Int, PowerManager.WakeLock>()

  fun begin(name: String, ms: Long): Int {
    val id = running.startTask(HeadlessJsTaskConfig(name, Arguments.createMap(), ms, true))
    locks[id] = power.newWakeLock(PARTIAL_WAKE_LOCK, "${context.packageName}:$name").apply {
      // It may have come to its end by itself when it is released.
      setReferenceCounted(false)
      acquire(ms)
    }
    return id
  }

  fun end(id: Int) {
    running.finishTask(id)
    locks.remove(id)?.release()
  }

  /** JavaScript starts anew and knows of none of them. From any thread. */
  fun close() {
    for (id in locks.keys) locks.remove(id)?.release()
  }
}
