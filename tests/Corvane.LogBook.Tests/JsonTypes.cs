/*
 * Finds the types that pass through JSON by reading the compiled code of the given assemblies. The
 * constructor does all the work: it first records which types stand in for which type parameters,
 * then follows the type parameters of the generic JSON methods back to real types, and from these
 * on to the types of their properties. Anonymous types are added where a method constructs them.
 * Lines is complete once the constructor returns.
 */
using System.Reflection;
using System.Reflection.Emit;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;
using Newtonsoft.Json.Serialization;

namespace Corvane.LogBook.Tests;

/// <summary>
/// The types that code reads from JSON or writes as JSON, with those of their members. The calls name them, but few do so
/// where the JSON is read: most call a method that hands its type parameter on.
/// </summary>
internal sealed class JsonTypes
{
    private const BindingFlags Declared = BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.Instance | BindingFlags.Static | BindingFlags.DeclaredOnly;

    /// <summary>
    /// The key is the signed 16-bit value of the instruction, so the two-byte ones, which begin
    /// with 0xFE, have negative keys.
    /// </summary>
    private static readonly Dictionary<short, OpCode> Instructions = typeof(OpCodes).GetFields().Select(field => (OpCode)field.GetValue(null)!).ToDictionary(code => code.Value);
    /// <summary>
    /// Names and ignored members come from the default contracts with their attributes, not from
    /// settings that a call may pass.
    /// </summary>
    private static readonly DefaultContractResolver Contracts = new();

    private readonly IReadOnlyCollection<Assembly> _assemblies;

    /// <summary>What takes the place of each type parameter.</summary>
    private readonly ILookup<Type, Type> _arguments;
    /// <summary>
    /// Ends the recursion where types refer to each other, and keeps a type from being examined
    /// twice.
    /// </summary>
    private readonly HashSet<Type> _seen = [];

    public JsonTypes(IReadOnlyCollection<Assembly> assemblies)
    {
        _assemblies = assemblies;
        Type[] types = [.. assemblies.SelectMany(assembly => assembly.GetTypes())];
        // This must be filled before the first Follow, which looks up type parameters in it.
        _arguments = types.SelectMany(FindReplacements).Distinct().ToLookup(pair => pair.Parameter, pair => pair.Argument);
        // The search begins at the first type parameter of each generic method here, such as the T
        // of JsonConvert.DeserializeObject.
        foreach (var end in new[] { typeof(ObjectExtensions), typeof(JsonConvert), typeof(JToken) }.SelectMany(type => type.GetMethods()).Where(method => method.IsGenericMethodDefinition))
            Follow(end.GetGenericArguments()[0]);
        foreach (var type in types.SelectMany(Methods).SelectMany(FindNameless)) Follow(type);
    }

    /// <summary>A line for each type: its name, unless it has none, and the names of its members in JSON.</summary>
    public SortedSet<string> Lines { get; } = new(StringComparer.Ordinal);

    /// <summary>
    /// Element types and type arguments are followed before the check of what was seen, since the
    /// same generic type can come again with other arguments: after a List of A, a List of B must
    /// still lead to B.
    /// </summary>
    private void Follow(Type type)
    {
        if (type.HasElementType) Follow(type.GetElementType()!);
        foreach (var argument in type.GetGenericArguments()) Follow(argument);
        if (type.IsConstructedGenericType) type = type.GetGenericTypeDefinition();
        if (!_seen.Add(type)) return;
        if (type.IsGenericParameter)
        {
            // A parameter can be replaced by another parameter, so this climbs from caller to
            // caller until it meets real types.
            foreach (var argument in _arguments[type]) Follow(argument);
        }
        else if (_assemblies.Contains(type.Assembly))
        {
            // An open generic type has no usable contract, so object fills its parameters; the
            // real arguments were followed above.
            var whole = type.IsGenericTypeDefinition ? type.MakeGenericType([.. type.GetGenericArguments().Select(_ => typeof(object))]) : type;
            // Only types written as JSON objects have named members; lists, dictionaries and plain
            // values end here.
            if (Contracts.ResolveContract(whole) is not JsonObjectContract contract) return;
            JsonProperty[] properties = [.. contract.Properties.Where(property => !property.Ignored)];
            var names = string.Join(", ", properties.Select(property => property.PropertyName));
            // An interface gets no line, but the types of its properties are still followed.
            if (properties.Length > 0 && !type.IsInterface) Lines.Add(IsNameless(type) ? names : $"{GetName(type)}: {names}");
            foreach (var property in properties) Follow(property.PropertyType!);
        }
    }

    /// <summary>
    /// An inner type is named with its owners, and the count of type parameters is cut off: Page`1
    /// inside Log gives Log.Page.
    /// </summary>
    private static string GetName(Type type) => (type.DeclaringType is { } owner ? GetName(owner) + "." : "") + type.Name.Split('`')[0];

    private static bool IsNameless(Type type) => type.Name.StartsWith("<>f__Anonymous", StringComparison.Ordinal);

    /// <summary>
    /// Only declared members are taken, as inherited ones turn up with their own type. Lambdas are
    /// covered too, since their code sits in methods of types that GetTypes also returns.
    /// </summary>
    private static IEnumerable<MethodBase> Methods(Type type) => [.. type.GetMethods(Declared), .. type.GetConstructors(Declared)];

    /// <summary>Types without a name are there for JSON, but for those that a query makes of each element.</summary>
    private static IEnumerable<Type> FindNameless(MethodBase method) =>
        from made in GetMentioned(method).OfType<ConstructorInfo>()
        where IsNameless(made.DeclaringType!) && (method as MethodInfo)?.ReturnType != made.DeclaringType
        select made.DeclaringType;

    /// <summary>
    /// Besides the calls in the code, this pairs the type parameters of an implementing or
    /// overriding method with those of the method it stands for. A call names the interface's T,
    /// but the body hands on its own T, so without the pair the trail would break.
    /// </summary>
    private static IEnumerable<(Type Parameter, Type Argument)> FindReplacements(Type type)
    {
        var implemented = type.IsInterface ? [] : type.GetInterfaces().Select(type.GetInterfaceMap).SelectMany(map => map.TargetMethods.Zip(map.InterfaceMethods));
        var overridden = type.GetMethods(Declared).Select(method => (method, method.GetBaseDefinition())).Where(pair => pair.Item1 != pair.Item2);
        return [
            .. Methods(type).SelectMany(GetMentioned).SelectMany(GetReplacements),
            .. implemented.Concat(overridden).Where(pair => pair.Item1.IsGenericMethodDefinition).SelectMany(pair => pair.Item1.GetGenericArguments().Zip(pair.Item2.GetGenericArguments())),
        ];
    }

    /// <summary>
    /// Works inwards and outwards: for a call of Read with a List of Dive it pairs Read's T with
    /// the list, the list's T with Dive, and then any parameters of the type that declares Read.
    /// </summary>
    private static IEnumerable<(Type Parameter, Type Argument)> GetReplacements(MemberInfo member)
    {
        var (parameters, arguments) = member switch
        {
            MethodInfo { IsGenericMethod: true } method => (method.GetGenericMethodDefinition().GetGenericArguments(), method.GetGenericArguments()),
            Type { IsConstructedGenericType: true } type => (type.GetGenericTypeDefinition().GetGenericArguments(), type.GetGenericArguments()),
            _ => ([], []),
        };
        return [.. parameters.Zip(arguments), .. arguments.SelectMany(GetReplacements), .. member.DeclaringType is { } owner ? GetReplacements(owner) : []];
    }

    /// <summary>The types and members that the code of the method names.</summary>
    private static IEnumerable<MemberInfo> GetMentioned(MethodBase method)
    {
        // Abstract methods, among others, have no body to read.
        if (method.GetMethodBody()?.GetILAsByteArray() is not { } code) yield break;
        var typeArguments = method.DeclaringType!.GetGenericArguments();
        // A constructor throws when asked for generic arguments, so it is asked only whether it
        // has some. Both sets are needed to resolve tokens that mention a type parameter.
        var methodArguments = method.IsGenericMethod ? method.GetGenericArguments() : [];
        for (var at = 0; at < code.Length;)
        {
            // 0xFE announces a two-byte instruction, so FE 01 is looked up as 0xFE01.
            var instruction = Instructions[code[at] == 0xFE ? (short)(0xFE00 | code[at + 1]) : code[at]];
            at += instruction.Size;
            // Only operands that name a type or member are resolved; tokens for strings and
            // signatures are stepped over.
            if (instruction.OperandType is OperandType.InlineMethod or OperandType.InlineField or OperandType.InlineType or OperandType.InlineTok)
                yield return method.Module.ResolveMember(BitConverter.ToInt32(code, at), typeArguments, methodArguments)!;
            // The operand's length must be exact, or its bytes would be read as the next
            // instruction. A switch holds a count and 4 bytes for each target, so three targets
            // take 4 + 12 = 16.
            at += instruction.OperandType switch
            {
                OperandType.InlineNone => 0,
                OperandType.ShortInlineBrTarget or OperandType.ShortInlineI or OperandType.ShortInlineVar => 1,
                OperandType.InlineVar => 2,
                OperandType.InlineI8 or OperandType.InlineR => 8,
                OperandType.InlineSwitch => 4 + (4 * BitConverter.ToInt32(code, at)),
                _ => 4,
            };
        }
    }
}
