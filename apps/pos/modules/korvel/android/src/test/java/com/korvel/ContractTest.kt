package com.korvel

import expo.modules.kotlin.functions.AnyFunction
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinitionData
import java.io.File
import kotlin.test.Test
import kotlin.test.assertEquals

/** The app's code, seen from the module's folder. */
private const val APP = "../../.."

private fun classesNamedIn(path: String) =
  Regex(""""(com\.korvel[\w.]+)"""").findAll(File(path).readText()).map { Class.forName(it.groupValues[1]) }.toList()

/** The operations of a TypeScript interface, each with the number of its parameters. */
private fun called(file: String, type: String): Map<String, Int> {
  val members = File(APP, file).readText().substringAfter("interface $type {").substringBefore("\n}")
  return Regex("""^  (\w+)\??\((.*)\): Promise<""", RegexOption.MULTILINE).findAll(members)
    .associate { it.groupValues[1] to it.groupValues[2].split(", ").count(String::isNotEmpty) }
}

/** Expo keeps them to itself. */
private val parameters = AnyFunction::class.java.getDeclaredField("desiredArgsTypes").apply { isAccessible = true }

private fun offered(definition: ModuleDefinitionData) =
  definition.asyncFunctions.filterKeys { it !in setOf("startObserving", "stopObserving") }
    .mapValues { (_, operation) -> (parameters.get(operation) as Array<*>).size }

class ContractTest {
  @Test fun `the modules that Expo is told of have exactly the operations that the app may call`() {
    val modules = classesNamedIn("../expo-module.config.json")
      .map { (it.getDeclaredConstructor().newInstance() as Module).definition() }
    val expected = mapOf(
      "KorvelUsbPrinter" to called("printing/data/printers/nativePrinter.ts", "KorvelUsbPrinter"),
      "KorvelUpdater" to called("settings/data/updates/apkUpdater.ts", "ApkUpdaterModule"),
      "KorvelCustomerDisplay" to called("order/data/customerDisplayFeed.ts", "CustomerDisplayModule"),
    )
    assertEquals(expected, modules.associate { it.name to offered(it) })
  }

  @Test fun `the manifest names a class that is there`() {
    assertEquals(listOf("InstallerReports"), classesNamedIn("src/main/AndroidManifest.xml").map { it.simpleName })
  }
}
